import { useSyncExternalStore } from 'react'
import { phoneKey } from '#/core/storage/persistedStore'
import { readText, writeText } from '#/core/storage/storedText'
import { prefersReducedMotion } from './mediaQueries'

export type PerfMode = 'full' | 'lite'

/** Settings of the map and the card deck for each mode. Times in ms. */
export const PERF_PROFILES = {
  full: {
    /** Multiplied by the device's pixel ratio, up to 2. */
    fogScale: 0.55,
    fogFps: 40,
    swipeFog: true,
    deckDepth: 3,
    mapPixelRatio: 1.5,
    /** How far the background map extends beyond its box on each side, as a fraction of the box. */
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

const KEY = phoneKey('kv.perf')

/** `setPerfMode` replaces this object each time, so that components render again even if the mode is the same. */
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

/** Applies and stores the user's choice. Without one, it uses the stored choice, or the mode detected at this start. */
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
