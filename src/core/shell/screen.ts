import type { ComponentType } from 'react'
import type { Doing } from '#/core/floor/speakers'
import { screenOnDemand } from './onDemand'
import { ScreenLoading } from './ScreenLoading'
import { TABS } from './tabs'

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
  /** It is a part of its tab, and an arrow leads back there. Without it, what opens right from a tab lies over it and has a cross. */
  deeper?: boolean
  /** The part of the app that it belongs to. Who doesn't have that is sent home. */
  needs?: 'around' | 'social'
  /** What analytics calls it, where the address doesn't say it. */
  name?: string
  /** Mounts the screen afresh when this changes: the id it shows. */
  keyOf?: (params: ParamsOf<Path>) => string | undefined
  /** Stands in place of the tabs instead of over them. */
  alone?: boolean
  /** What goes on behind the screens takes no room from it, and isn't seen: a board where the clock runs. */
  whole?: boolean
  /** What somebody is at there, which decides who may speak up meanwhile (core/floor/speakers). Without it: they read. */
  doing?: Doing
  /** Many open it: its code comes before anybody does. */
  often?: boolean
  /** It reaches under a notch at the side too, and keeps its buttons clear of it by itself. */
  bleeds?: boolean
  /** Whoever goes back from it sees it go, over what lies below. */
  fades?: boolean
  /** Also for who hasn't entered yet. Everybody else's addresses wait until they have. */
  forAnyone?: boolean
}

/** What the screen takes, from what varies in the address. `null`: there is no such place. */
type GivesProps<Path extends string, Props> =
  ParamsOf<Path> extends Props ? { props?: (params: ParamsOf<Path>) => Props | null } : { props: (params: ParamsOf<Path>) => Props | null }

export interface Screen extends Line<string, object> {
  Content: ReturnType<typeof screenOnDemand<object>>
  props?: (params: Params) => object | null
  parts: readonly string[]
}

/** One line of the table of screens. The component takes what varies in the address as its props, or what `props` makes of it. */
export function screen<Path extends string, Props extends object>(line: Line<Path, Props> & GivesProps<Path, Props>): Screen {
  return { ...line, parts: partsOf(line.path), Content: screenOnDemand(line.load, ScreenLoading) } as unknown as Screen
}

export interface OpenScreen {
  screen: Screen
  props: object
  key: string
  parent: string
  /** It lies over the tabs rather than deeper in what it was opened from. */
  over: boolean
}

type Params = Record<string, string>
const partsOf = (path: string) => path.split('/').filter(Boolean)

function decoded(part: string): string {
  try {
    return decodeURIComponent(part)
  } catch {
    return part
  }
}

/** What varies in an address that fits a line, and how well it fits: what is named counts most, and `*` is for what nothing else fits. */
function match(parts: readonly string[], address: readonly string[]): { params: Params; well: number } | null {
  const params: Params = {}
  let well = 0
  for (const [k, part] of parts.entries()) {
    const given = address[k]
    if (part === '*') return { params: { ...params, '*': address.slice(k).join('/') }, well: well - 1 }
    if (!part.startsWith(':')) {
      if (part.toLowerCase() !== given?.toLowerCase()) return null
      well += 3
    } else if (given !== undefined) {
      params[part.replace(/^:|\?$/g, '')] = given
      well += 2
    } else if (!part.endsWith('?')) return null
  }
  return address.length > parts.length ? null : { params, well }
}

/** The screen that an address opens. */
export function findScreen(screens: readonly Screen[], path: string): OpenScreen | null {
  const address = partsOf(path).map(decoded)
  let best: { line: Screen; params: Params; well: number } | undefined
  for (const line of screens) {
    const found = match(line.parts, address)
    if (found && found.well > (best?.well ?? Number.NEGATIVE_INFINITY)) best = { line, ...found }
  }
  if (!best) return null
  const { line, params } = best
  const props = line.props ? line.props(params) : params
  if (!props) return null
  const parent = typeof line.parent === 'function' ? line.parent(params) : (line.parent ?? '/')
  return {
    screen: line,
    props,
    key: line.path + (line.keyOf?.(params) ?? ''),
    parent,
    over: !line.deeper && TABS.some(({ path }) => path === parent),
  }
}
