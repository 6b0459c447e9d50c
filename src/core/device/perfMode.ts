import { useSyncExternalStore } from 'react'
import { phoneText } from '#/lib/keptStore'
import { readText, writeText } from '#/lib/storedText'
import { prefersReducedMotion } from './mediaQueries'

export type PerfMode = 'full' | 'lite'

/** What each tier spends on the map and on the card deck. Times in ms. */
export const PERF_PROFILES = {
  full: {
    /** Times the device's pixel ratio, which counts up to 2. */
    fogScale: 0.55,
    fogFps: 40,
    swipeFog: true,
    deckDepth: 3,
    mapPixelRatio: 1.5,
    /** How far the background map reaches beyond its box on every side, as a fraction of it. */
    overscan: 0.07,
    tileCache: 96,
    fadeDuration: 120,
    cameraDuration: 700,
    cameraDurationShort: 380,
  },
  lite: {
    fogScale: 0.34,
    fogFps: 24,
    swipeFog: true,
    deckDepth: 2,
    mapPixelRatio: 1,
    overscan: 0.06,
    tileCache: 24,
    fadeDuration: 0,
    cameraDuration: 550,
    cameraDurationShort: 300,
  },
}

type PerfProfile = (typeof PERF_PROFILES)['full']

const KEY = phoneText('kv.perf')

/** A new object with every call of `setPerfMode`, so that its readers draw again even when the mode stays. */
let current: { mode: PerfMode } = { mode: 'full' }
const listeners = new Set<() => void>()

function storedMode(): PerfMode | null {
  const stored = readText(KEY)
  return stored === 'lite' || stored === 'full' ? stored : null
}

function detectMode(): PerfMode {
  if (typeof window === 'undefined') return 'full'
  const { deviceMemory = 8, hardwareConcurrency = 8 } = navigator as { deviceMemory?: number; hardwareConcurrency?: number }
  const weak = deviceMemory <= 4 || hardwareConcurrency <= 4
  return weak || prefersReducedMotion() ? 'lite' : 'full'
}

/** Applies the person's choice and keeps it. Without one: the kept choice, else what suits the device, found anew at every start. */
export function setPerfMode(chosen?: PerfMode): PerfMode {
  const mode = chosen ?? storedMode() ?? detectMode()
  current = { mode }
  if (typeof document !== 'undefined') document.documentElement.dataset.perf = mode
  if (chosen) writeText(KEY, chosen)
  for (const listener of listeners) listener()
  return mode
}

export const getPerfMode = (): PerfMode => current.mode

export const getPerfProfile = (): PerfProfile => PERF_PROFILES[current.mode]

function subscribe(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

const snapshot = () => current

export const usePerfMode = (): PerfMode => useSyncExternalStore(subscribe, snapshot, snapshot).mode
