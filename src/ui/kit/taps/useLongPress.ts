import { type MouseEvent, type PointerEvent, type TouchEvent, useEffect, useRef } from 'react'
import { haptic } from '#/core/device/haptics'

const HOLD_MS = 420
const DRIFT_PX = 8

/** Detects a long press. Some browsers report a click at its end; `wasHeld` tells whether a click is one of these. */
export function useLongPress(onHold: (() => void) | undefined) {
  const press = useRef<{ x: number; y: number; timer: number } | null>(null)
  const wasLongPress = useRef(false)
  const stop = () => {
    clearTimeout(press.current?.timer)
    press.current = null
  }
  useEffect(() => () => clearTimeout(press.current?.timer), [])

  const handlers = onHold && {
    onPointerDown: ({ button, clientX: x, clientY: y }: PointerEvent) => {
      stop()
      wasLongPress.current = false
      if (button) return
      const timer = window.setTimeout(() => {
        wasLongPress.current = true
        haptic('medium')
        onHold()
      }, HOLD_MS)
      press.current = { x, y, timer }
    },
    onPointerMove: ({ clientX, clientY }: PointerEvent) => {
      const start = press.current
      if (start && (Math.abs(clientX - start.x) > DRIFT_PX || Math.abs(clientY - start.y) > DRIFT_PX)) stop()
    },
    onPointerUp: stop,
    onPointerCancel: stop,
    // If the phone takes longer to recognise a long press, a click would follow, on whatever has opened under the finger.
    onTouchEnd: (event: TouchEvent) => {
      if (!wasLongPress.current) return
      wasLongPress.current = false
      event.preventDefault()
    },
    onContextMenu: (event: MouseEvent) => {
      event.preventDefault()
      // For a key, a mouse or a screen reader. After a long press by touch, `onHold` was already called.
      if ((event.nativeEvent as globalThis.PointerEvent).pointerType !== 'touch') onHold()
    },
  }
  return {
    handlers,
    wasHeld: () => {
      const was = wasLongPress.current
      wasLongPress.current = false
      return was
    },
  }
}
