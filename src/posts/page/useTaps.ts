import { type PointerEvent, useEffect, useRef } from 'react'

/** Longest time between the two taps of a double tap. */
export const TAP_WINDOW_MS = 220
/** A touch that moves further is a swipe. */
const STILL_PX = 8

interface Taps {
  onTap: () => void
  onDoubleTap: (x: number, y: number) => void
}

/** Distinguishes single taps from double taps. A single tap is reported only once no second one has followed. */
export function useTaps({ onTap, onDoubleTap }: Taps) {
  const down = useRef<{ x: number; y: number } | null>(null)
  const pending = useRef<ReturnType<typeof setTimeout>>(undefined)
  const tappedAt = useRef(0)
  const latest = useRef(onTap)
  useEffect(() => {
    latest.current = onTap
  })
  useEffect(() => () => clearTimeout(pending.current), [])
  return {
    onPointerDown: ({ clientX: x, clientY: y, isPrimary }: PointerEvent) => {
      down.current = isPrimary ? { x, y } : null
    },
    onPointerUp: ({ clientX: x, clientY: y, timeStamp }: PointerEvent) => {
      const from = down.current
      down.current = null
      if (!from || Math.hypot(x - from.x, y - from.y) > STILL_PX) return
      // On a busy page, the timer of an earlier tap may be late.
      const isLate = pending.current !== undefined && timeStamp - tappedAt.current > TAP_WINDOW_MS
      if (isLate) latest.current()
      if (pending.current === undefined || isLate) {
        clearTimeout(pending.current)
        tappedAt.current = timeStamp
        pending.current = setTimeout(() => {
          pending.current = undefined
          latest.current()
        }, TAP_WINDOW_MS)
        return
      }
      clearTimeout(pending.current)
      pending.current = undefined
      onDoubleTap(x, y)
    },
  }
}
