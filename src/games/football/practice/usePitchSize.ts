import { type RefObject, useLayoutEffect, useState } from 'react'

interface PitchSize {
  w: number
  h: number
  /** Height of the safe areas at the top and bottom. */
  top: number
  bottom: number
}

/** The size of the pitch's box, whose padding is the safe area. */
export function usePitchSize(box: RefObject<HTMLElement | null>): PitchSize | null {
  const [size, setSize] = useState<PitchSize | null>(null)
  useLayoutEffect(() => {
    const element = box.current!
    let frame: number | undefined
    const measurePitch = () => {
      frame = undefined
      const { paddingTop, paddingBottom } = getComputedStyle(element)
      setSize({
        w: element.clientWidth,
        h: element.clientHeight,
        top: Number.parseFloat(paddingTop) || 0,
        bottom: Number.parseFloat(paddingBottom) || 0,
      })
    }
    measurePitch()
    const watcher = new ResizeObserver(() => {
      if (frame === undefined) frame = requestAnimationFrame(measurePitch)
    })
    watcher.observe(element)
    return () => {
      watcher.disconnect()
      if (frame !== undefined) cancelAnimationFrame(frame)
    }
  }, [box])
  return size
}
