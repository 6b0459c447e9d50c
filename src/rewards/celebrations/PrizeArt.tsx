import { type ReactNode, useEffect, useRef } from 'react'
import { usePerfMode } from '#/core/device/perfMode'
import { celebrate } from '#/ui/kit/celebrate'
import { cn } from '#/ui/kit/cn'
import type { ConfettiPreset } from '#/ui/kit/confettiPresets'
import { TONES, type Tone } from '#/ui/kit/tones'
import './celebrations.css'

/** By then the sheet has brought the toy to its place. */
const ARRIVAL_MS = 320

interface PrizeArtProps {
  tone: Tone
  /** Thrown from the toy when it has arrived. */
  confetti?: ConfettiPreset
  children: ReactNode
}

/** The toy at the top of a sheet: its `header`. */
export function PrizeArt({ tone, confetti, children }: PrizeArtProps) {
  const box = useRef<HTMLDivElement>(null)
  const perf = usePerfMode()
  useEffect(() => {
    // A slow phone would only stutter: there the toy stands still in its light.
    if (!confetti || perf === 'lite') return
    let stop: (() => void) | undefined
    const timer = setTimeout(() => {
      stop = celebrate(confetti, { at: box.current })
    }, ARRIVAL_MS)
    return () => {
      clearTimeout(timer)
      stop?.()
    }
  }, [confetti, perf])
  return (
    <div ref={box} aria-hidden="true" className={cn(TONES[tone], 'prize')}>
      {children}
    </div>
  )
}
