/*
 * The browser history as the back button needs it: one entry per screen. The router writes the entries, whose index `idx` is the layer.
 * While an overlay is open on a screen, there is a guard above the screen's entry: a copy of that entry, which going back removes.
 *
 * The router receives events for steps between screens but not for guards, so opening and closing a sheet renders only the sheet.
 */

export interface Entry {
  layer: number
  guard: boolean
}

type WriteMethod = 'pushState' | 'replaceState'
type Write = [method: WriteMethod, state: unknown, url: string]

/** A requested history traversal. The browser performs it later. */
interface Trip {
  from: Entry
  /** Removes an unneeded guard. */
  tidies: boolean
  startedAt: number
  /** The router's history entries since then. */
  writes: Write[]
}

/** After this time in ms, a traversal is assumed to have no target. */
const MAX_TRIP = 1200

let here: Entry = { layer: 0, guard: false }
let trip: Trip | null = null
/** Layers whose guard is the current entry or below it. */
const guarded = new Set<number>()
let onArrival = (_from: Entry, _tidied: boolean) => {}

export const currentEntry = (): Entry => here

/** Whether a traversal is still pending. */
export const isTraversing = (): boolean => trip !== null && performance.now() - trip.startedAt <= MAX_TRIP

function look(): void {
  const state = history.state as { idx?: number; kvOverlay?: boolean } | null
  here = { layer: state?.idx ?? 0, guard: state?.kvOverlay === true }
  for (const layer of guarded) if (layer >= here.layer) guarded.delete(layer)
  if (here.guard) guarded.add(here.layer)
}

/** Writes without calling `watch`. */
function write(...[method, state, url]: Write): void {
  History.prototype[method].call(history, state, '', url)
  look()
}

function travel(steps: number, tidies: boolean, from = here, writes: Write[] = []): void {
  const thisTrip: Trip = { from, tidies, startedAt: performance.now(), writes }
  trip = thisTrip
  const { navigation } = window
  if (!navigation) {
    history.go(-steps)
    return
  }
  // Uses the entry's key instead of a delta. If a sheet opened while the page was reloading, the browser counts from the entry below and
  // would leave the app. With a key, it refuses instead.
  const below = navigation.entries()[room() - steps]
  if (!below) return
  navigation.traverseTo(below.key).finished?.catch(({ name }: DOMException) => {
    if (trip !== thisTrip || name !== 'InvalidStateError') return
    if (!tidies) return travel(steps + 1, false)
    trip = null
    write('replaceState', { ...history.state, kvOverlay: false }, location.href)
    onArrival(from, true)
  })
}

/** Number of the app's entries below the current one. Browsers keep the last fifty. */
const room = () => window.navigation?.currentEntry?.index ?? Number.POSITIVE_INFINITY

export const pushGuardEntry = (): void => write('pushState', { ...history.state, kvOverlay: true }, location.href)

export function popGuardEntry(): void {
  // A late traversal may still arrive, and a second one would leave the screen.
  if (trip) return
  if (room()) travel(1, true)
  else write('replaceState', { ...history.state, kvOverlay: false }, location.href)
}

/** Goes back from the current screen's guard to its entry. */
export const leaveGuardEntry = (): void => travel(1, false)

/** Goes to the screen below, past this screen's guard. Returns false if there is none. */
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
    // The router's writes since then went to the guard, which is gone. Repeats them on the screen's entry.
    if (from.guard) for (const missed of writes) write(...missed)
  }
  onArrival(from, tidies)
}

/** The router writes the history without any event. */
function watch(called: WriteMethod): void {
  history[called] = (given, _unused, url) => {
    const from = here
    // A double tap would open the same screen twice, so the second entry replaces the first.
    const isTwin = called === 'pushState' && !isTraversing() && new URL(url ?? '', location.href).href === location.href
    const method = isTwin ? 'replaceState' : called
    const state = isTwin ? { ...given, idx: from.layer } : given
    write(method, state, url ? String(url) : location.href)
    const made: Write = [method, state, location.href]
    if (isTraversing()) return void trip?.writes.push(made)
    trip = null
    // The new screen has replaced the guard, so the entry of the replaced screen is still there.
    if (method === 'replaceState' && from.guard && !here.guard) travel(1, true, from, [made])
  }
}

/** For debugging and tests. `dup`: the layer of a replaced screen whose entry is about to be removed, and the number of such entries. */
export const inspectHistory = () => ({
  here,
  guardAt: [...guarded],
  dup: trip?.writes[0]?.[0] === 'replaceState' ? [[trip.from.layer, 1]] : [],
  suppress: trip?.tidies ? 1 : 0,
})

/** Starts observing the history. `listener` receives the start of each move, and whether it only removed a guard. */
export function followHistory(listener: typeof onArrival): void {
  onArrival = listener
  look()
  watch('pushState')
  watch('replaceState')
  // In the capture phase, to run before the router.
  window.addEventListener('popstate', onPop, { capture: true })
}
