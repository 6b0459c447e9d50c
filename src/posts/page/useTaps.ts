import { type PointerEvent, useEffect, useRef } from 'react'

/** A second tap within this time belongs to the first. */
export const TAP_WINDOW_MS = 220
/** A finger that moves further is swiping. */
const STILL_PX = 8

interface Taps {
  onTap: () => void
  onDoubleTap: (x: number, y: number) => void
}

/** Tells one tap from two. One is only known to be one when no second has come. */
export function useTaps({ onTap, onDoubleTap }: Taps) {
  const down = useRef<{ x: number; y: number } | null>(null)
  const pending = useRef<ReturnType<typeof setTimeout>>(undefined)
  const latest = useRef(onTap)
  useEffect(() => {
    latest.current = onTap
  })
  useEffect(() => () => clearTimeout(pending.current), [])
  return {
    onPointerDown: ({ clientX: x, clientY: y, isPrimary }: PointerEvent) => {
      down.current = isPrimary ? { x, y } : null
    },
    onPointerUp: ({ clientX: x, clientY: y }: PointerEvent) => {
      const from = down.current
      down.current = null
      if (!from || Math.hypot(x - from.x, y - from.y) > STILL_PX) return
      if (pending.current === undefined) {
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
