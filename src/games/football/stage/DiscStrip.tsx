/*
 * Draws a strip of discs as wide as its box, which it measures before the first paint and again
 * when the box is resized; each new width leads to a redraw.
 */
import { useLayoutEffect, useRef, useState } from 'react'
import { ArtCanvas } from './ArtCanvas'
import { drawDiscStrip, picturesOf } from './drawKit'

interface DiscStripProps {
  skin: string
  club: string
  height?: number
}

/** A disc in the colours of both sides, as wide as its container. */
export function DiscStrip({ skin, club, height = 64 }: DiscStripProps) {
  const box = useRef<HTMLDivElement>(null)
  const [width, setWidth] = useState(0)
  useLayoutEffect(() => {
    const measureWidth = () => setWidth(box.current!.clientWidth)
    measureWidth()
    const watcher = new ResizeObserver(measureWidth)
    watcher.observe(box.current!)
    return () => watcher.disconnect()
  }, [])
  // The width is 0 until the layout effect has measured the box, so the first render uses 280
  // instead of asking for an empty canvas.
  const wide = width || 280
  return (
    <div ref={box} className="w-full overflow-hidden">
      <ArtCanvas
        width={wide}
        height={height}
        pictures={picturesOf('disc', skin, club)}
        draw={(canvas, palette, lite) => drawDiscStrip(canvas, wide, height, skin, club, palette, lite)}
      />
    </div>
  )
}
