import { useSyncExternalStore } from 'react'
import { whileForeground } from './foreground'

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

/** One more every few seconds, at the same moment for all: what takes turns in a small place takes them together. */
export const useTick = (): number => useSyncExternalStore(subscribe, () => ticks)
