import { type ReactNode, useEffect, useRef } from 'react'
import { usePerfMode } from '#/core/device/perfMode'
import { pause } from '#/lib/time'
import { celebrate } from '#/ui/kit/animation/celebrate'
import type { ConfettiPreset } from '#/ui/kit/animation/confettiPresets'
import { cn } from '#/ui/kit/cn'
import { TONES, type Tone } from '#/ui/kit/tones'
import { imageDecoded } from '../imageDecoded'
import './celebrations.css'

/** The picture drops when the sheet has almost finished opening. */
const DROP_AFTER_MS = 140
/** How long the drop takes until it lands. */
const LANDING_MS = 280

interface PrizeArtProps {
  tone: Tone
  /** Starts at the picture when it has landed. */
  confetti?: ConfettiPreset
  children: ReactNode
}

/** The picture at the top of a sheet, for its `header`. */
export function PrizeArt({ tone, confetti, children }: PrizeArtProps) {
  const box = useRef<HTMLDivElement>(null)
  const perf = usePerfMode()
  useEffect(() => {
    // Slow phones show the picture without animation.
    if (perf === 'lite') return
    const { current: stage } = box
    let over = false
    let stop: (() => void) | undefined
    async function dropPrize(): Promise<void> {
      const picture = stage!.querySelector('img')
      await Promise.all([pause(DROP_AFTER_MS), picture && imageDecoded(picture)])
      stage!.dataset.dropped = ''
      if (!confetti) return
      await pause(LANDING_MS)
      if (!over) stop = celebrate(confetti, { at: stage })
    }
    void dropPrize()
    return () => {
      over = true
      stop?.()
    }
  }, [confetti, perf])
  return (
    <div ref={box} aria-hidden="true" className={cn(TONES[tone], 'prize')}>
      {children}
    </div>
  )
}
