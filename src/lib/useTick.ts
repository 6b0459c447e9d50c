import { useSyncExternalStore } from 'react'
import { whileForeground } from './whileForeground'

const EVERY_MS = 3600

let ticks = 0
let unwind = () => {}
const listeners = new Set<() => void>()

function beat(): void {
  ticks++
  for (const listener of listeners) listener()
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener)
  if (listeners.size === 1) {
    unwind = whileForeground(() => {
      const timer = setInterval(beat, EVERY_MS)
      return () => clearInterval(timer)
    })
  }
  return () => {
    listeners.delete(listener)
    if (!listeners.size) unwind()
  }
}

/** Increases every few seconds, everywhere at the same moment, so that all alternating texts change together. */
export const useTick = (): number => useSyncExternalStore(subscribe, () => ticks)
