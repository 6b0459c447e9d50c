import { createPath, type Location, NavigationType, type Navigator, type To } from 'react-router'
import { newId } from '#/lib/newId'

/*
 * The browser history as the back button needs it: one entry per screen, whose index `idx` is the layer. While an overlay is open on a
 * screen, there is a guard above the screen's entry: a copy of that entry, which going back removes.
 *
 * The router hears of steps between screens but not of guards, so opening and closing a sheet renders only the sheet.
 */

export interface Entry {
  layer: number
  guard: boolean
  /** A guard has the key of its screen. */
  key?: string
}

/** What the router shows: the current address, and how the user came to it. */
interface Visit {
  location: Location
  navigationType: NavigationType
}

type Write = [method: 'pushState' | 'replaceState', state: unknown, url: string]

/** A requested history traversal. The browser performs it later. */
interface Trip {
  from: Entry
  /** Removes an unneeded guard. */
  tidies: boolean
  startedAt: number
  /** The screens opened since then. */
  writes: Write[]
}

/** After this time in ms, a traversal is assumed to have no target. */
const MAX_TRIP = 1200

let here: Entry = { layer: 0, guard: false }
let trip: Trip | null = null
/** Layers whose guard is the current entry or below it. */
const guarded = new Set<number>()
let onArrival = (_from: Entry, _tidied: boolean) => {}
let onVisit = (_visit: Visit) => {}

export const currentEntry = (): Entry => here

/** Whether a traversal is still pending. */
export const isTraversing = (): boolean => trip !== null && performance.now() - trip.startedAt <= MAX_TRIP

function readEntry(): void {
  const state = history.state as { idx?: number; key?: string; kvOverlay?: boolean } | null
  here = { layer: state?.idx ?? 0, guard: state?.kvOverlay === true, key: state?.key }
  for (const layer of guarded) if (layer >= here.layer) guarded.delete(layer)
  if (here.guard) guarded.add(here.layer)
}

function writeHistoryEntry(...[method, state, url]: Write): void {
  history[method](state, '', url)
  readEntry()
}

function traverseHistory(steps: number, tidies: boolean, from = here, writes: Write[] = []): void {
  const thisTrip: Trip = { from, tidies, startedAt: performance.now(), writes }
  trip = thisTrip
  const { navigation } = window
  if (!navigation) {
    history.go(-steps)
    return
  }
  // Uses the entry's key instead of a delta. If a sheet opened while the page was reloading, the browser counts from the entry below and
  // would leave the app. With a key, it refuses instead.
  const below = navigation.entries()[countEntriesBelow() - steps]
  if (!below) return
  navigation.traverseTo(below.key).finished?.catch(({ name }: DOMException) => {
    if (trip !== thisTrip || name !== 'InvalidStateError') return
    if (!tidies) return traverseHistory(steps + 1, false)
    trip = null
    writeHistoryEntry('replaceState', { ...history.state, kvOverlay: false }, location.href)
    onArrival(from, true)
  })
}

/** Number of the app's entries below the current one. Browsers keep the last fifty. */
const countEntriesBelow = () => window.navigation?.currentEntry?.index ?? Number.POSITIVE_INFINITY

export const pushGuardEntry = (): void => writeHistoryEntry('pushState', { ...history.state, kvOverlay: true }, location.href)

export function popGuardEntry(): void {
  // A late traversal may still arrive, and a second one would leave the screen.
  if (trip) return
  if (countEntriesBelow()) traverseHistory(1, true)
  else writeHistoryEntry('replaceState', { ...history.state, kvOverlay: false }, location.href)
}

/** Goes back from the current screen's guard to its entry. */
export const leaveGuardEntry = (): void => traverseHistory(1, false)

/** Goes to the screen below, past this screen's guard. Returns false if there is none. */
export function stepToScreenBelow(): boolean {
  const steps = here.guard ? 2 : 1
  if (here.layer === 0 || countEntriesBelow() < steps) return false
  traverseHistory(steps, false)
  return true
}

function onPop(): void {
  const { from, tidies, writes } = trip ?? { from: here, tidies: false, writes: [] }
  trip = null
  readEntry()
  if (here.key !== from.key || here.guard === from.guard) onVisit(currentVisit())
  // The screens opened since then were written to the guard, which is gone. Repeats them on the screen's entry.
  else if (from.guard) for (const missed of writes) writeHistoryEntry(...missed)
  onArrival(from, tidies)
}

function openScreen(to: To, usr: unknown, type: NavigationType): void {
  const from = here
  const { href } = new URL(typeof to === 'string' ? to : createPath(to), location.href)
  // A double tap would open the same screen twice, so the second entry replaces the first.
  const replaces = type === NavigationType.Replace || (!isTraversing() && href === location.href)
  const state = { usr, key: newId(), idx: replaces ? from.layer : from.layer + 1 }
  const made: Write = [replaces ? 'replaceState' : 'pushState', state, href]
  writeHistoryEntry(...made)
  if (isTraversing()) trip?.writes.push(made)
  else {
    trip = null
    // The new screen has replaced the guard, so the entry of the replaced screen is still there.
    if (replaces && from.guard) traverseHistory(1, true, from, [made])
  }
  onVisit(currentVisit(type))
}

/** Through this, the router writes the history. */
export const screenNavigator: Navigator = {
  createHref: (to) => (typeof to === 'string' ? to : createPath(to)),
  push: (to, state = null) => openScreen(to, state, NavigationType.Push),
  replace: (to, state = null) => openScreen(to, state, NavigationType.Replace),
  go: (steps) => history.go(steps),
}

export function currentVisit(navigationType = NavigationType.Pop): Visit {
  const { pathname, search, hash } = location
  const { usr = null, key = 'default' } = history.state ?? {}
  return { location: { pathname, search, hash, state: usr, key }, navigationType }
}

/** Calls the listener when another screen opens, also by going back. Returns a function that removes the listener. */
export function followScreens(listener: typeof onVisit): () => void {
  onVisit = listener
  return () => {
    onVisit = () => {}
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
  readEntry()
  window.addEventListener('popstate', onPop)
}
