import { type PointerEvent, type RefObject, useRef } from 'react'
import { haptic } from '#/core/device/haptics'
import { clamp } from '#/lib/clamp'
import { type PointerSample, speedFrom } from '#/lib/speedFrom'

/** Transition of the photo strip. */
export const ME_SLIDE_TRANSITION = 'transform 280ms cubic-bezier(0.22, 1, 0.36, 1)'
/** Pulling down by this distance closes the viewer, in px. */
export const VIEWER_DISMISS_PX = 110
/** A swipe at this speed counts as a flick, however short, in px per ms. */
export const VIEWER_FLICK_SPEED = 0.45
const PAGE_SHARE = 0.22
const RUBBER = 0.35
const LOCK_PX = 8
const TAP_MS = 300

interface Gesture {
  x: number
  y: number
  at: number
  last: PointerSample
  /** The finger lifts where it was last, so its speed is measured from an earlier position. */
  before: PointerSample
  axis: 'x' | 'y' | null
}

interface Swipe {
  strip: RefObject<HTMLElement | null>
  backdrop: RefObject<HTMLElement | null>
  index: number
  count: number
  isClosing: boolean
  onPage: (index: number) => void
  onDismiss: () => void
  onTap: () => void
}

/** Turns pages sideways, closes downwards, and reports taps. The strip follows the finger without rendering. */
export function usePhotoSwipe({ strip, backdrop, index, count, isClosing, onPage, onDismiss, onTap }: Swipe) {
  const gesture = useRef<Gesture | null>(null)
  const getStripWidth = () => strip.current?.clientWidth || innerWidth
  const getDirection = () => (getComputedStyle(strip.current!).direction === 'rtl' ? -1 : 1)

  /** Places the strip at a page, moved by a gesture in px. Pages are percentages, so the photo stays in place when the phone is turned. */
  function moveStrip(page: number, { x = 0, y = 0 } = {}, transition = ''): void {
    const transform = `translate(calc(${-100 * page * getDirection()}% + ${x}px), ${y}px)`
    Object.assign(strip.current!.style, { transition, transform })
  }
  function setBackdropOpacity(opacity: number, transition = ''): void {
    Object.assign(backdrop.current!.style, { transition, opacity: String(opacity) })
  }
  /** Slides to a page, and reports it if it changed. */
  function goToPage(page: number): void {
    moveStrip(page, {}, ME_SLIDE_TRANSITION)
    if (page === index) return
    haptic('select')
    onPage(page)
  }

  function onPointerDown(event: PointerEvent<HTMLElement>): void {
    if (isClosing) return
    // A second finger ends the gesture.
    if (gesture.current) {
      gesture.current = null
      moveStrip(index)
      setBackdropOpacity(1)
      return
    }
    event.currentTarget.setPointerCapture(event.pointerId)
    const { clientX: x, clientY: y, timeStamp: at, nativeEvent } = event
    gesture.current = { x, y, at, last: nativeEvent, before: nativeEvent, axis: null }
    moveStrip(index)
  }

  function onPointerMove({ clientX, clientY, nativeEvent }: PointerEvent): void {
    const now = gesture.current
    if (!now) return
    const dx = clientX - now.x
    const dy = clientY - now.y
    if (!now.axis) {
      if (Math.max(Math.abs(dx), Math.abs(dy)) < LOCK_PX) return
      now.axis = Math.abs(dx) > Math.abs(dy) ? 'x' : 'y'
    }
    if (now.axis === 'x') {
      now.before = speedFrom(nativeEvent, now.last)
      now.last = nativeEvent
      const forward = dx * getDirection() < 0
      const atEnd = forward ? index === count - 1 : index === 0
      moveStrip(index, { x: dx * (atEnd ? RUBBER : 1) })
    } else if (dy > 0) {
      moveStrip(index, { y: dy })
      setBackdropOpacity(Math.max(0.2, 1 - dy / 360))
    }
  }

  function onPointerUp({ clientX, clientY, timeStamp }: PointerEvent): void {
    const now = gesture.current
    gesture.current = null
    if (!now) return
    const dx = clientX - now.x
    const dy = clientY - now.y
    if (!now.axis) {
      if (timeStamp - now.at < TAP_MS) onTap()
      return
    }
    if (now.axis === 'y') {
      if (dy > VIEWER_DISMISS_PX) {
        haptic('select')
        onDismiss()
      } else {
        setBackdropOpacity(1, 'opacity 200ms')
        goToPage(index)
      }
      return
    }
    const speed = Math.abs(clientX - now.before.clientX) / Math.max(1, timeStamp - now.before.timeStamp)
    const turns = Math.abs(dx) > getStripWidth() * PAGE_SHARE || speed > VIEWER_FLICK_SPEED
    const step = turns ? -Math.sign(dx * getDirection()) : 0
    goToPage(clamp(index + step, 0, count - 1))
  }

  return { goToPage, handlers: { onPointerDown, onPointerMove, onPointerUp, onPointerCancel: onPointerUp } }
}
