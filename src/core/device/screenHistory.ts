/*
 * The page's history as the back button needs it: one entry a screen. The router writes it, with its index `idx`, the layer. While
 * something lies open on a screen, a guard lies on top of the screen's entry: a copy of it, which a step back takes away.
 *
 * The router hears of steps between screens and never of guards, so that opening and closing a sheet draws nothing but the sheet.
 */

export interface Entry {
  layer: number
  guard: boolean
}

type WriteMethod = 'pushState' | 'replaceState'
type Write = [method: WriteMethod, state: unknown, url: string]

/** A way through the history that was asked for. The browser answers later. */
interface Trip {
  from: Entry
  /** Takes a guard away that nobody needs any more. */
  tidies: boolean
  startedAt: number
  /** What the router wrote in the meantime. */
  writes: Write[]
}

/** A trip that takes longer, in ms, had nowhere to go. */
const LONGEST_TRIP = 1200

let here: Entry = { layer: 0, guard: false }
let trip: Trip | null = null
/** The layers whose guard is the current entry or lies below it. */
const guarded = new Set<number>()
let onArrival = (_from: Entry, _tidied: boolean) => {}

export const currentEntry = (): Entry => here

/** Whether a trip has not arrived yet. */
export const isUnderWay = (): boolean => trip !== null && performance.now() - trip.startedAt <= LONGEST_TRIP

function look(): void {
  const state = history.state as { idx?: number; kvOverlay?: boolean } | null
  here = { layer: state?.idx ?? 0, guard: state?.kvOverlay === true }
  for (const layer of guarded) if (layer >= here.layer) guarded.delete(layer)
  if (here.guard) guarded.add(here.layer)
}

/** Past the watch that is kept on the router's writes. */
function write(...[method, state, url]: Write): void {
  History.prototype[method].call(history, state, '', url)
  look()
}

function travel(steps: number, tidies: boolean, from = here, writes: Write[] = []): void {
  const own: Trip = { from, tidies, startedAt: performance.now(), writes }
  trip = own
  const { navigation } = window
  if (!navigation) {
    history.go(-steps)
    return
  }
  // By its name, not by counting: where a sheet has opened while the page was being loaded again, the browser counts from the entry below,
  // and would leave the app. It has forgotten one entry then, and refuses to go there.
  const below = navigation.entries()[room() - steps]
  if (!below) return
  navigation.traverseTo(below.key).finished?.catch(({ name }: DOMException) => {
    if (trip !== own || name !== 'InvalidStateError') return
    if (!tidies) return travel(steps + 1, false)
    trip = null
    write('replaceState', { ...history.state, kvOverlay: false }, location.href)
    onArrival(from, true)
  })
}

/** How many of the app's entries lie below the current one. Browsers keep the last fifty. */
const room = () => window.navigation?.currentEntry?.index ?? Number.POSITIVE_INFINITY

export const raiseGuard = (): void => write('pushState', { ...history.state, kvOverlay: true }, location.href)

export function lowerGuard(): void {
  // A trip that is late may still arrive: a second one would leave the screen.
  if (trip) return
  if (room()) travel(1, true)
  else write('replaceState', { ...history.state, kvOverlay: false }, location.href)
}

/** Steps off the current screen's guard. */
export const stepOffGuard = (): void => travel(1, false)

/** Steps to the screen below, past this one's guard. False when there is none. */
export function stepToScreenBelow(): boolean {
  const steps = here.guard ? 2 : 1
  if (here.layer === 0 || room() < steps) return false
  travel(steps, false)
  return true
}

function onPop(event: PopStateEvent): void {
  const { from, tidies, writes } = trip ?? { from: here, tidies: false, writes: [] }
  trip = null
  look()
  if (here.layer === from.layer && here.guard !== from.guard) {
    event.stopImmediatePropagation()
    // What the router wrote since then lay on top of the guard and is out of reach now. It belongs on the screen's own entry.
    if (from.guard) for (const missed of writes) write(...missed)
  }
  onArrival(from, tidies)
}

/** The router writes the history without telling anyone. */
function watch(called: WriteMethod): void {
  history[called] = (given, _unused, url) => {
    const from = here
    // The second of a double tap opens the screen that is already on its way: it takes that one's place.
    const isTwin = called === 'pushState' && !isUnderWay() && new URL(url ?? '', location.href).href === location.href
    const method = isTwin ? 'replaceState' : called
    const state = isTwin ? { ...given, idx: from.layer } : given
    write(method, state, url ? String(url) : location.href)
    const made: Write = [method, state, location.href]
    if (isUnderWay()) return void trip?.writes.push(made)
    trip = null
    // The new screen took the guard's place, and the entry of the one that it replaced is still there.
    if (method === 'replaceState' && from.guard && !here.guard) travel(1, true, from, [made])
  }
}

/** For a look from outside. `dup`: the layer of a replaced screen whose entry is about to go, and how many entries that are. */
export const inspectHistory = () => ({
  here,
  guardAt: [...guarded],
  dup: trip?.writes[0]?.[0] === 'replaceState' ? [[trip.from.layer, 1]] : [],
  suppress: trip?.tidies ? 1 : 0,
})

/** Begins to follow the history. `listener` hears where each move began, and whether it only tidied up. */
export function followHistory(listener: typeof onArrival): void {
  onArrival = listener
  look()
  watch('pushState')
  watch('replaceState')
  // Captured, to be asked before the router.
  window.addEventListener('popstate', onPop, { capture: true })
}
