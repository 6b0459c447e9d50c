import { useSyncExternalStore } from 'react'

const EVERY_MS = 3600

let ticks = 0
let timer: ReturnType<typeof setInterval> | undefined
const listeners = new Set<() => void>()

function beat(): void {
  ticks++
  for (const listener of listeners) listener()
}

/** It rests while nobody watches: without a caller, and while the page is hidden. */
function wind(): void {
  clearInterval(timer)
  if (listeners.size && !document.hidden) timer = setInterval(beat, EVERY_MS)
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener)
  if (listeners.size === 1) {
    document.addEventListener('visibilitychange', wind)
    wind()
  }
  return () => {
    listeners.delete(listener)
    if (listeners.size) return
    document.removeEventListener('visibilitychange', wind)
    wind()
  }
}

/** One more every few seconds, at the same moment for all: what takes turns in a small place takes them together. */
export const useTick = (): number => useSyncExternalStore(subscribe, () => ticks)
