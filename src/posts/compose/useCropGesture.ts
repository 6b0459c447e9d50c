/*
 * Turns pointer and wheel events into a crop that is kept in a ref and handed to `apply`, so no
 * React state changes during a gesture. Each change passes through `clampCrop` before it is
 * stored. The positions of the pressed fingers decide between drag and pinch, and the pinch starts
 * anew whenever a finger is added or lifted.
 */
import { type PointerEvent, useRef } from 'react'
import type { FrameCrop } from '../post'
import { clampCrop, dragCrop } from './cut'

const TAP_PX = 8

interface Point {
  x: number
  y: number
}

/**
 * Two fingers zoom, one finger drags. The picture moves without rendering. Read the result from `crop` at the end. `ratioOf` returns the
 * picture's width divided by its height.
 */
export function useCropGesture(start: FrameCrop, ratioOf: () => number, apply: (crop: FrameCrop) => void, onTap?: () => void) {
  const gesture = useRef({
    fingers: new Map<number, Point>(),
    /** Zoom and distance of the fingers when the current gesture started. */
    base: { zoom: 1, distance: 0 },
    tap: null as Point | null,
  })
  const crop = useRef(start)

  function fingerDistance(): number {
    const [one, other] = [...gesture.current.fingers.values()]
    // With fewer than two fingers the distance is 0, which `onPointerMove` takes as no basis for a
    // zoom.
    return one && other ? Math.hypot(one.x - other.x, one.y - other.y) : 0
  }
  function restartPinch(): void {
    gesture.current.base = { zoom: crop.current.zoom, distance: fingerDistance() }
  }
  function applyCrop(next: FrameCrop): void {
    crop.current = clampCrop(next)
    apply(crop.current)
  }

  const handlers = {
    onPointerDown: (event: PointerEvent<HTMLElement>) => {
      event.currentTarget.setPointerCapture(event.pointerId)
      const at = { x: event.clientX, y: event.clientY }
      gesture.current.fingers.set(event.pointerId, at)
      // A second finger ends the tap, so a pinch never calls `onTap`.
      gesture.current.tap = gesture.current.fingers.size === 1 ? at : null
      restartPinch()
    },
    onPointerMove: (event: PointerEvent<HTMLElement>) => {
      const before = gesture.current.fingers.get(event.pointerId)
      if (!before) return
      const now = { x: event.clientX, y: event.clientY }
      gesture.current.fingers.set(event.pointerId, now)
      const { base, fingers } = gesture.current
      if (fingers.size > 1) {
        // Measured from the start of the pinch, not from the last move: from zoom 1.5 at 100 px,
        // fingers 200 px apart give 3 before clamping.
        if (base.distance) applyCrop({ ...crop.current, zoom: (base.zoom * fingerDistance()) / base.distance })
        return
      }
      const { clientWidth: width, clientHeight: height } = event.currentTarget
      applyCrop(dragCrop(crop.current, { x: now.x - before.x, y: now.y - before.y }, { width, height }, ratioOf()))
    },
    onPointerUp: (event: PointerEvent<HTMLElement>) => {
      // Read first, because `handlePointerUp` clears it.
      const { tap } = gesture.current
      if (tap && Math.hypot(event.clientX - tap.x, event.clientY - tap.y) < TAP_PX) onTap?.()
      handlePointerUp(event)
    },
    onPointerCancel: handlePointerUp,
    /** For a mouse, which can't pinch. */
    onWheel: (event: React.WheelEvent) => applyCrop({ ...crop.current, zoom: crop.current.zoom * Math.exp(-event.deltaY / 600) }),
  }
  function handlePointerUp(event: PointerEvent<HTMLElement>): void {
    gesture.current.fingers.delete(event.pointerId)
    gesture.current.tap = null
    // The remaining finger goes on dragging from its own last position, so the picture doesn't
    // jump.
    restartPinch()
  }
  return { crop, handlers }
}
