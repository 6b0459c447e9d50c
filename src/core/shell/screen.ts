import type { ComponentType } from 'react'
import { matchRoutes, type Params } from 'react-router'
import { onDemand } from './onDemand'

/** What varies in an address: `/u/:id` gives `{ id: string }`. */
type ParamsOf<Path extends string> = Path extends `${infer Part}/${infer Rest}`
  ? ParamsOf<Part> & ParamsOf<Rest>
  : Path extends `:${infer Name}?`
    ? { [Key in Name]?: string }
    : Path extends `:${infer Name}`
      ? { [Key in Name]: string }
      : Path extends '*'
        ? { '*': string }
        : object

interface Line<Path extends string, Props> {
  /** `:id` is a part that varies, `:id?` one that may be missing. The line that fits an address best opens it, wherever it stands. */
  path: Path
  load: () => Promise<ComponentType<Props>>
  /** Where "back" leads for who came by a link. Without it: home. */
  parent?: string | ((params: ParamsOf<Path>) => string)
  /** The part of the app that it belongs to. Who doesn't have that is sent home. */
  needs?: 'around' | 'social'
  /** What analytics calls it, where the address doesn't say it. */
  name?: string
  /** Mounts the screen afresh when this changes: the id it shows. */
  keyOf?: (params: ParamsOf<Path>) => string | undefined
  /** Stands in place of the tabs instead of over them. */
  alone?: boolean
  /** Whoever goes back from it sees it go, over what lies below. */
  fades?: boolean
  /** Also for who hasn't entered yet. Everybody else's addresses wait until they have. */
  forAnyone?: boolean
}

/** What the screen takes, from what varies in the address. `null`: there is no such place. */
type GivesProps<Path extends string, Props> =
  ParamsOf<Path> extends Props ? { props?: (params: ParamsOf<Path>) => Props | null } : { props: (params: ParamsOf<Path>) => Props | null }

export interface Screen extends Line<string, object> {
  Content: ComponentType<object>
  props?: (params: Params) => object | null
}

/** One line of the table of screens. The component takes what varies in the address as its props, or what `props` makes of it. */
export function screen<Path extends string, Props extends object>(line: Line<Path, Props> & GivesProps<Path, Props>): Screen {
  return { ...line, Content: onDemand(line.load) } as unknown as Screen
}

export interface OpenScreen {
  screen: Screen
  props: object
  key: string
  parent: string
}

/** The screen that an address opens. */
export function findScreen(screens: readonly Screen[], path: string): OpenScreen | null {
  const match = matchRoutes(
    screens.map((line) => ({ path: line.path, handle: line })),
    path,
  )?.[0]
  if (!match) return null
  const { params } = match
  const line = match.route.handle
  const props = line.props ? line.props(params) : params
  if (!props) return null
  return {
    screen: line,
    props,
    key: line.path + (line.keyOf?.(params) ?? ''),
    parent: typeof line.parent === 'function' ? line.parent(params) : (line.parent ?? '/'),
  }
}
