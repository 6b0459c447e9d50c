import { use, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { InFrontContext } from '#/core/device/inFront'
import { nativePlugin } from '#/core/device/nativeShell'
import { onPluginEvent, type PluginEvents } from '#/core/device/pluginEvents'
import {
  currentEntry,
  type Entry,
  followHistory,
  inspectHistory,
  isTraversing,
  leaveGuardEntry,
  popGuardEntry,
  pushGuardEntry,
  stepToScreenBelow,
} from './screenHistory'

/** Something open on a screen that back closes before it leaves the screen. */
interface Overlay {
  layer: number
  close: () => unknown
}
/** The layer of overlays on a hidden tab. Back ignores them. */
const BEHIND = -1

let overlays: Overlay[] = []
const fallbacks: (() => void)[] = []
/** Callbacks that wait until the history is idle. */
const waiting: (() => void)[] = []
const events: string[] = []

const topOverlay = (layer: number) => overlays.findLast((overlay) => overlay.layer === layer)
const isOpen = (layer: number) => topOverlay(layer) !== undefined

const describeEntry = ({ layer, guard }: Entry) => `${layer}${guard ? 'g' : 'r'}`

function logHistoryEvent(event: string): void {
  events.push(event)
  if (events.length > 40) events.shift()
}

/** Keeps a guard entry on the current screen exactly while something is open there. Then runs the next waiting callback. */
function syncGuardEntry(): void {
  while (!isTraversing()) {
    const { layer, guard } = currentEntry()
    if (guard && !isOpen(layer)) popGuardEntry()
    if (!guard && isOpen(layer)) pushGuardEntry()
    const next = isTraversing() ? undefined : waiting.shift()
    if (!next) return
    next()
  }
}

/** Runs after the current task, so that an overlay that replaces another one reuses its guard. */
const syncGuardEntrySoon = () => queueMicrotask(syncGuardEntry)

function whenHistorySettled(run: () => void): void {
  waiting.push(run)
  syncGuardEntry()
}

function onArrival(from: Entry, tidied: boolean): void {
  const now = currentEntry()
  logHistoryEvent(`pop was=${describeEntry(from)} now=${describeEntry(now)}${tidied ? ' tidy' : ''}`)
  const steppedOff = !tidied && from.guard && from.layer === now.layer
  if (steppedOff) topOverlay(now.layer)?.close()
  // By then React has removed closed overlays. Overlays that stay open also get the next press.
  syncGuardEntrySoon()
}

/**
 * Lets an overlay handle the back button while `active`. It may stay open after `close`, if it went back one step inside itself or is busy.
 * A new `key` moves it above the other overlays of its screen.
 */
export function useBackClose(active: boolean, close: () => unknown, key?: string | number): void {
  const onBack = useEffectEvent(close)
  const isInFront = use(InFrontContext)
  const overlayRef = useRef<Overlay>(null)
  // A layout effect, because on a busy phone a press may come before later effects, and would leave the screen below.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new key registers the overlay again
  useLayoutEffect(() => {
    if (!active) return
    const overlay = { layer: BEHIND, close: () => onBack() }
    overlayRef.current = overlay
    overlays.push(overlay)
    return () => {
      overlays = overlays.filter((other) => other !== overlay)
      syncGuardEntrySoon()
    }
  }, [active, key])
  // In a separate effect, so that an overlay that returns with its page keeps its position among the others.
  // biome-ignore lint/correctness/useExhaustiveDependencies: as above
  useLayoutEffect(() => {
    if (!active) return
    overlayRef.current!.layer = isInFront ? currentEntry().layer : BEHIND
    syncGuardEntrySoon()
  }, [active, key, isInFront])
}

function stepBack(): boolean {
  if (hasOverlayOnCurrentLayer()) leaveGuardEntry()
  else if (!stepToScreenBelow()) {
    const fallback = fallbacks.at(-1)
    fallback?.()
    return fallback !== undefined
  }
  return true
}

/** Goes back one step: closes what is open, or leaves the screen. Returns false if there is nothing to go back to. */
export function handleBack(): boolean {
  syncGuardEntry()
  return isTraversing() || stepBack()
}

/** Leaves the screen with everything open on it. `orElse` runs if there is no screen below. */
export function leaveScreen(orElse: () => void): void {
  const { layer } = currentEntry()
  whenHistorySettled(() => {
    const hasLeft = currentEntry().layer < layer
    if (!hasLeft && !stepToScreenBelow()) orElse()
  })
}

/** Sets what `handleBack` runs when there is no earlier screen. Returns a function that removes it. */
export function pushBackHandler(handler: () => void): () => void {
  fallbacks.push(handler)
  return () => {
    const last = fallbacks.lastIndexOf(handler)
    if (last >= 0) fallbacks.splice(last, 1)
  }
}

/** Overlays on the current screen, the topmost last. Each is the same object until it closes. */
export const currentOverlays = (): readonly Pick<Overlay, 'close'>[] => overlays.filter(({ layer }) => layer === currentEntry().layer)

/** Whether an overlay on the current screen handles the back button. */
export const hasOverlayOnCurrentLayer = (): boolean => isOpen(currentEntry().layer)

/** Presses before the first screen is ready, which determines where back leads. */
let early: (() => void)[] | null = []
function handleEarlyPresses(): void {
  const presses = early ?? []
  early = null
  for (const handleBackPress of presses) handleBackPress()
}
/** After this time in ms, back closes an app that can't render its first screen. */
const MAX_START = 1500

/** The root calls this after every location change, with the router's navigation type. */
export function syncBackOnNavigation(type: 'PUSH' | 'REPLACE' | 'POP'): void {
  handleEarlyPresses()
  const { layer } = currentEntry()
  logHistoryEvent(`sync ${type} now=${describeEntry(currentEntry())}`)
  // An overlay that is still open after its screen has gone belongs to the whole app, so it moves to the current screen.
  for (const overlay of overlays) overlay.layer = Math.min(overlay.layer, layer)
  syncGuardEntrySoon()
}

interface AppPlugin extends PluginEvents {
  exitApp: () => Promise<unknown>
}

/** Handles every press of the phone's back button, however fast they come. If there is nothing to go back to, it closes the app. */
export function installHardwareBack(): void {
  const app = nativePlugin<AppPlugin>('App')
  setTimeout(handleEarlyPresses, MAX_START)
  const handleBackPress = () =>
    whenHistorySettled(() => {
      if (!stepBack()) app?.exitApp().catch(() => {})
    })
  onPluginEvent(app, 'backButton', () => (early ? void early.push(handleBackPress) : handleBackPress()))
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
