import { useSyncExternalStore } from 'react'
import { whileForeground } from './whileForeground'

const EVERY_MS = 3600

let ticks = 0
let stopTimer = () => {}
const listeners = new Set<() => void>()

function notifyListeners(): void {
  ticks++
  for (const listener of listeners) listener()
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener)
  if (listeners.size === 1) {
    stopTimer = whileForeground(() => {
      const timer = setInterval(notifyListeners, EVERY_MS)
      return () => clearInterval(timer)
    })
  }
  return () => {
    listeners.delete(listener)
    if (!listeners.size) stopTimer()
  }
}

/** Increases every few seconds, everywhere at the same moment, so that all alternating texts change together. */
export const useTick = (): number => useSyncExternalStore(subscribe, () => ticks)
