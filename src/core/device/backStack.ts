import { use, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { InFront } from './inFront'
import { nativePlugin } from './nativeShell'
import { onPluginEvent, type PluginEvents } from './pluginEvents'
import {
  currentEntry,
  type Entry,
  followHistory,
  inspectHistory,
  isUnderWay,
  lowerGuard,
  raiseGuard,
  stepOffGuard,
  stepToScreenBelow,
} from './screenHistory'

/** Something that lies open on the screen of its layer and closes before the screen does. */
interface Overlay {
  layer: number
  close: () => unknown
}
/** On a page behind the others: no press is meant for it. */
const BEHIND = -1

let overlays: Overlay[] = []
const fallbacks: (() => void)[] = []
/** What waits for the history to come to rest. */
const waiting: (() => void)[] = []
const events: string[] = []

const topOverlay = (layer: number) => overlays.findLast((overlay) => overlay.layer === layer)
const isOpen = (layer: number) => topOverlay(layer) !== undefined

const describe = ({ layer, guard }: Entry) => `${layer}${guard ? 'g' : 'r'}`

function log(event: string): void {
  events.push(event)
  if (events.length > 40) events.shift()
}

/** Sees to it that a guard lies on the current screen exactly while something is open there. Then takes the next one who waits. */
function settle(): void {
  while (!isUnderWay()) {
    const { layer, guard } = currentEntry()
    if (guard && !isOpen(layer)) lowerGuard()
    if (!guard && isOpen(layer)) raiseGuard()
    const next = isUnderWay() ? undefined : waiting.shift()
    if (!next) return
    next()
  }
}

/** After what happens now: an overlay that makes way for another leaves it the guard. */
const settleSoon = () => queueMicrotask(settle)

function atRest(run: () => void): void {
  waiting.push(run)
  settle()
}

function onArrival(from: Entry, tidied: boolean): void {
  const now = currentEntry()
  log(`pop was=${describe(from)} now=${describe(now)}${tidied ? ' tidy' : ''}`)
  const steppedOff = !tidied && from.guard && from.layer === now.layer
  if (steppedOff) topOverlay(now.layer)?.close()
  // React has taken away by then what was closed. What stays open gets the next press too.
  settleSoon()
}

/**
 * Claims the back button for an overlay while `active`. It may stay open after `close`, having gone back one step inside itself, or
 * being busy. A new `key` puts it on top of the other overlays of its screen.
 */
export function useBackClose(active: boolean, close: () => unknown, key?: string | number): void {
  const onBack = useEffectEvent(close)
  const isInFront = use(InFront)
  const own = useRef<Overlay>(null)
  // While it is being drawn: on a busy phone a press may come before any later effect, and would leave the screen below.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new key registers the overlay anew
  useLayoutEffect(() => {
    if (!active) return
    const overlay = { layer: BEHIND, close: () => onBack() }
    own.current = overlay
    overlays.push(overlay)
    return () => {
      overlays = overlays.filter((other) => other !== overlay)
      settleSoon()
    }
  }, [active, key])
  // Apart from that: what returns with its page lies where it lay among the others.
  // biome-ignore lint/correctness/useExhaustiveDependencies: as above
  useLayoutEffect(() => {
    if (!active) return
    own.current!.layer = isInFront ? currentEntry().layer : BEHIND
    settleSoon()
  }, [active, key, isInFront])
}

function stepBack(): boolean {
  if (hasOverlayOnCurrentLayer()) stepOffGuard()
  else if (!stepToScreenBelow()) {
    const fallback = fallbacks.at(-1)
    fallback?.()
    return fallback !== undefined
  }
  return true
}

/** Takes one step back: closes what is open, or leaves the screen. False when there is nothing to go back to. */
export function handleBack(): boolean {
  settle()
  return isUnderWay() || stepBack()
}

/** Leaves the screen, whatever is open on it. `orElse` runs when there is none below it. */
export function leaveScreen(orElse: () => void): void {
  const { layer } = currentEntry()
  atRest(() => {
    const hasLeft = currentEntry().layer < layer
    if (!hasLeft && !stepToScreenBelow()) orElse()
  })
}

/** What `handleBack` runs when there is no earlier screen. Gives the function that takes it away again. */
export function pushBackHandler(handler: () => void): () => void {
  fallbacks.push(handler)
  return () => {
    const last = fallbacks.lastIndexOf(handler)
    if (last >= 0) fallbacks.splice(last, 1)
  }
}

/** What lies open on the current screen, the topmost last. Each is the same object until it closes. */
export const overlaysHere = (): readonly Pick<Overlay, 'close'>[] => overlays.filter(({ layer }) => layer === currentEntry().layer)

/** Whether something that claims the back button lies open on the current screen. */
export const hasOverlayOnCurrentLayer = (): boolean => isOpen(currentEntry().layer)

/** Presses that came before the first screen, which says where one goes back to from there. */
let early: (() => void)[] | null = []
function noteFirstScreen(): void {
  const presses = early ?? []
  early = null
  for (const press of presses) press()
}
/** An app that can't draw its first screen can be closed all the same, after so many ms. */
const LONGEST_START = 1500

/** Called by the root after every change of the location, with the router's navigation type. */
export function syncBackOnNavigation(type: 'PUSH' | 'REPLACE' | 'POP'): void {
  noteFirstScreen()
  const { layer } = currentEntry()
  log(`sync ${type} now=${describe(currentEntry())}`)
  // What is still open although its screen has gone belongs to the whole app, and now lies on this screen.
  for (const overlay of overlays) overlay.layer = Math.min(overlay.layer, layer)
  settleSoon()
}

interface AppPlugin extends PluginEvents {
  exitApp: () => Promise<unknown>
}

/** Every press of the phone's back button counts, however quickly they come. Where nothing is left, the app closes. */
export function installHardwareBack(): void {
  const app = nativePlugin<AppPlugin>('App')
  setTimeout(noteFirstScreen, LONGEST_START)
  const press = () =>
    atRest(() => {
      if (!stepBack()) app?.exitApp().catch(() => {})
    })
  onPluginEvent(app, 'backButton', () => (early ? void early.push(press) : press()))
}

if (typeof window !== 'undefined') {
  followHistory(onArrival)
  Object.assign(window, {
    __kvBack: () => ({
      ...inspectHistory(),
      stack: overlays.map(({ layer }) => layer),
      events: events.slice(-12),
    }),
  })
}
