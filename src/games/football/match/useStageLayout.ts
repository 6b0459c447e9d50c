import { type CSSProperties, type RefObject, useLayoutEffect, useState } from 'react'
import { useMediaQuery } from '#/core/device/mediaQueries'
import { useFootballStore } from '../footballStore'
import type { Point } from '../pitch'
import { useTiltSide } from './useTiltSide'

/** One that is held upright and has no room for tall bars. */
export const SMALL_PHONE = '(max-height: 700px)'

interface StageLayout {
  /** The pitch lies across the stage. */
  wide: boolean
  /** By how many degrees the stage is turned on the screen. */
  turned: 0 | 90 | -90
}

/** Whether the pitch lies or stands, by the person's choice, the window and how the phone is held. */
export function useStageLayout(): StageLayout {
  const layout = useFootballStore((state) => state.layout)
  const isLandscape = useMediaQuery('(orientation: landscape)')
  const tilt = useTiltSide(layout === 'auto')
  const wide = layout === 'landscape' || (layout === 'auto' && (tilt !== 'portrait' || isLandscape))
  const turned = !wide || isLandscape ? 0 : tilt === 'right' ? -90 : 90
  return { wide, turned }
}

/** Where a touch lies on a stage that is turned. */
export function toStage({ top, right, bottom, left }: DOMRect, turned: StageLayout['turned'], x: number, y: number): Point {
  if (turned === 90) return { x: y - top, y: right - x }
  return turned === -90 ? { x: bottom - y, y: x - left } : { x: x - left, y: y - top }
}

export type Inset = Partial<Record<'top' | 'bottom' | 'left' | 'right', number>>
export const insetStyle = ({ top = 0, right = 0, bottom = 0, left = 0 }: Inset): CSSProperties => ({ top, right, bottom, left })

/** What the bars leave of the stage: those above and below the pitch, or to its sides. On a lying one the score and the faces lie over the boards. */
export function useInset(wide: boolean, first: RefObject<HTMLElement | null>, second: RefObject<HTMLElement | null>): Inset {
  const [inset, setInset] = useState<Inset>({})
  useLayoutEffect(() => {
    const bars = [first.current, second.current]
    const measure = () => {
      const [one, other] = bars.map((bar) => (wide ? bar?.offsetWidth : bar?.offsetHeight))
      if (!one || !other) return
      if (!wide) return setInset({ top: one, bottom: other })
      const { paddingTop, paddingBottom } = getComputedStyle(bars[0]!)
      setInset({ left: one, right: other, top: Number.parseFloat(paddingTop), bottom: Number.parseFloat(paddingBottom) })
    }
    measure()
    const sizes = new ResizeObserver(measure)
    for (const bar of bars) if (bar) sizes.observe(bar)
    return () => sizes.disconnect()
  }, [wide, first, second])
  return inset
}
