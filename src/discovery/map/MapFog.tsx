import { useEffect, useRef, useState } from 'react'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { type MotionStyle, motion } from '#/ui/kit/animation/motion'
import type { MotionValue } from '#/ui/kit/animation/motionValue'
import { useMotionValueEvent, useTransform } from '#/ui/kit/animation/useMotionValue'
import { useRootTheme } from '#/ui/kit/rootTheme'
import { FOG_GL_LIMIT, type FogCanvas, fogCanvas } from './fogCanvas'
import './map.css'

interface MapFogProps {
  /** Density from 0 (clear) to 1 (closed). */
  cover: MotionValue<number>
  /** Height of the clear area's centre, as a fraction from below. */
  focusY?: number
}

/** Clouds that close over the map while its place changes. */
export function MapFog({ cover, focusY = 0.72 }: MapFogProps) {
  const still = usePrefersReducedMotion()
  const [failed, setFailed] = useState(false)
  const drawn = !still && !failed
  const veil = useTransform(() => {
    const thick = cover.get()
    if (!drawn) return thick
    return thick > FOG_GL_LIMIT ? Math.min(1, thick * 1.4) : 0
  })
  return (
    <div aria-hidden="true" className="pointer-events-none absolute inset-0 overflow-hidden">
      <motion.div
        className="fog-veil absolute inset-0"
        style={{ '--fog-at': `${Math.round((1 - focusY) * 100)}%`, opacity: veil } as MotionStyle}
      />
      {drawn && <Clouds cover={cover} focusY={focusY} onFail={() => setFailed(true)} />}
    </div>
  )
}

function Clouds({ cover, focusY, onFail }: Required<MapFogProps> & { onFail: () => void }) {
  const host = useRef<HTMLDivElement>(null)
  const fog = useRef<FogCanvas | null>(null)
  const theme = useRootTheme()
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new `onFail` needs no new canvas
  useEffect(() => {
    fog.current = fogCanvas(host.current!, { focusY, density: () => cover.get(), onFail })
    if (!fog.current) onFail()
    return () => fog.current?.remove()
  }, [cover, focusY])
  useMotionValueEvent(cover, 'change', () => fog.current?.startDrawing())
  // biome-ignore lint/correctness/useExhaustiveDependencies: the colours are read from the page
  useEffect(() => fog.current?.recolor(), [theme])
  return <div ref={host} className="absolute inset-0" />
}
