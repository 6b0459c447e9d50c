import type { ComponentType } from 'react'
import { matchRoutes } from 'react-router'
import type { UserActivity } from '#/ui/navigation/interruptions/kinds'
import { TABS } from '../tabs'
import { lazyScreen } from './lazyComponent'
import { ScreenLoading } from './ScreenLoading'

/** The parameters of a path: `/u/:id` gives `{ id: string }`. */
type ParamsOf<Path extends string> = Path extends `${infer Part}/${infer Rest}`
  ? ParamsOf<Part> & ParamsOf<Rest>
  : Path extends `:${infer Name}?`
    ? { [Key in Name]?: string }
    : Path extends `:${infer Name}`
      ? { [Key in Name]: string }
      : Path extends '*'
        ? { '*': string }
        : object

interface ScreenOptions<Path extends string, Props> {
  /** `:id` is a parameter, `:id?` an optional one. The most specific path wins, whatever the order. */
  path: Path
  load: () => Promise<ComponentType<Props>>
  /** Where "back" leads if the user came by a link. Default: home. */
  parent?: string | ((params: ParamsOf<Path>) => string)
  /** Its button is a back arrow, as on a page of the tab. By default, a screen opened from a tab has a close button. */
  hasBackButton?: boolean
  /** The name in analytics, if the address doesn't contain one. */
  name?: string
  /** Replaces the tabs instead of covering them. */
  replacesTabs?: boolean
  /**
   * Hides the elements that other pages show at the bottom edge, such as uploads, so that the screen keeps its full height. For boards with
   * a running clock.
   */
  hidesBottomStack?: boolean
  /** The user's activity there, which determines what may interrupt them (ui/navigation/interruptions/kinds). Default: reading. */
  activity?: UserActivity
  /** Loads its code before it is opened, because many users open it. */
  preload?: boolean
  /** Extends below a notch at the side, and keeps its own buttons clear of it. */
  extendsBelowNotch?: boolean
  /** Fades out when the user goes back. */
  fades?: boolean
  /** Also opens for signed-out users. Other addresses wait until they have signed in. */
  forAnyone?: boolean
}

/** Converts the path's parameters to the screen's props. `null`: the address is invalid. */
type GivesProps<Path extends string, Props> =
  ParamsOf<Path> extends Props ? { props?: (params: ParamsOf<Path>) => Props | null } : { props: (params: ParamsOf<Path>) => Props | null }

export interface Screen extends ScreenOptions<string, object> {
  Content: ReturnType<typeof lazyScreen<object>>
  props?: (params: object) => object | null
}

/** Declares one screen. Its props are the path's parameters, or the result of `props`. */
export function screen<Path extends string, Props extends object>(options: ScreenOptions<Path, Props> & GivesProps<Path, Props>): Screen {
  return { ...options, Content: lazyScreen(options.load, ScreenLoading) } as unknown as Screen
}

export interface OpenScreen {
  screen: Screen
  props: object
  /** The screen remounts when this changes, such as with another id in the address. */
  key: string
  parent: string
  hasCloseButton: boolean
}

let latest: { screens: Screen[]; path: string; open: OpenScreen | null } | undefined

/** Several components need the screen of the current address, and the router takes 10 ms on a slow phone to find it. */
export function findScreen(screens: Screen[], path: string): OpenScreen | null {
  if (latest?.screens !== screens || latest.path !== path) latest = { screens, path, open: matchScreen(screens, path) }
  return latest.open
}

function matchScreen(screens: Screen[], path: string): OpenScreen | null {
  const [found] = matchRoutes(screens, path) ?? []
  if (!found) return null
  const { route: screen, params } = found
  const props = screen.props ? screen.props(params) : params
  if (!props) return null
  const parent = typeof screen.parent === 'function' ? screen.parent(params) : (screen.parent ?? '/')
  return {
    screen,
    props,
    key: [screen.path, ...Object.values(params)].join(' '),
    parent,
    hasCloseButton: !screen.hasBackButton && TABS.some(({ path }) => path === parent),
  }
}
