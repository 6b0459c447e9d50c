import { useLayoutEffect, useRef } from 'react'
import { usePerfMode } from '#/core/device/perfMode'
import { useRootTheme } from '#/ui/kit/rootTheme'
import { onFootballImage } from './footballImages'
import { type FootballPalette, footballPalette } from './palette'

/** Shared, because the shop shows dozens of drawings with the same hundred colours. */
let colors: { theme: string | undefined; palette: FootballPalette } | undefined

function colorsOf(theme: string | undefined): FootballPalette {
  if (!colors || colors.theme !== theme) colors = { theme, palette: footballPalette() }
  return colors.palette
}

interface ArtCanvasProps {
  width: number
  height: number
  /** The images that the drawing uses, by their `onFootballImage` keys. */
  pictures: readonly string[]
  draw: (canvas: CanvasRenderingContext2D, palette: FootballPalette, lite: boolean) => void
  className?: string
}

/** A static drawing. Redrawn when one of its images has loaded, and when the theme changes. */
export function ArtCanvas({ width, height, pictures, draw, className = '' }: ArtCanvasProps) {
  const ref = useRef<HTMLCanvasElement>(null)
  const lite = usePerfMode() === 'lite'
  const theme = useRootTheme()
  useLayoutEffect(() => {
    const paintCanvas = () => {
      const ratio = Math.min(devicePixelRatio, 2)
      const canvas = Object.assign(ref.current!, { width: Math.round(width * ratio), height: Math.round(height * ratio) }).getContext('2d')!
      canvas.scale(ratio, ratio)
      draw(canvas, colorsOf(theme), lite)
    }
    paintCanvas()
    const { current: element } = ref
    element!.addEventListener('contextrestored', paintCanvas)
    const stopWatchingImages = onFootballImage((key) => pictures.includes(key) && paintCanvas())
    return () => {
      element!.removeEventListener('contextrestored', paintCanvas)
      stopWatchingImages()
    }
  }, [width, height, pictures, draw, lite, theme])
  return <canvas ref={ref} aria-hidden className={`block flex-none ${className}`} style={{ width, height }} />
}
