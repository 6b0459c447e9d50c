import { type TouchEvent, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'

const SWIPE_PX = 40
/** A swipe must be this many times longer horizontally than vertically. */
const SIDEWAYS = 1.2

/** The index of the shown photo, and the handlers for the swipe that changes it. In right-to-left languages the direction is reversed. */
export function usePhotoPaging(count: number) {
  const [index, setIndex] = useState(0)
  const start = useRef<{ x: number; y: number }>(null)

  function showPhoto(next: number): void {
    if (next === index || next < 0 || next >= count) return
    haptic('select')
    setIndex(next)
  }
  return {
    index: Math.min(index, Math.max(0, count - 1)),
    showPhoto,
    swipe: {
      onTouchStart: ({ touches }: TouchEvent) => {
        const finger = touches[0]
        if (finger) start.current = { x: finger.clientX, y: finger.clientY }
      },
      onTouchEnd: ({ changedTouches }: TouchEvent) => {
        const finger = changedTouches[0]
        if (!finger || !start.current) return
        const [across, down] = [finger.clientX - start.current.x, finger.clientY - start.current.y]
        start.current = null
        if (Math.abs(across) < SWIPE_PX || Math.abs(across) < Math.abs(down) * SIDEWAYS) return
        const forwards = document.documentElement.dir === 'rtl' ? 1 : -1
        showPhoto(index + Math.sign(across) * forwards)
      },
    },
  }
}
