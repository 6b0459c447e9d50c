import { type CSSProperties, type RefObject, useLayoutEffect, useState } from 'react'
import { useMediaQuery } from '#/core/device/mediaQueries'
import { useFootballStore } from '../footballStore'
import type { Point } from '../rules/pitch'
import { useTiltSide } from './useTiltSide'

/** A phone in portrait without space for tall bars. */
export const SMALL_PHONE = '(max-height: 700px)'

interface StageLayout {
  /** The pitch is in landscape. */
  wide: boolean
  /** Rotation of the stage on the screen, in degrees. */
  turned: 0 | 90 | -90
}

/** In a narrower window, such as a split screen, the players beside the pitch would leave little of it. */
const HOLDS_COLUMNS = '(orientation: landscape) and (min-width: 540px)'

/** Whether the pitch is in portrait or landscape. Depends on the user's setting, the window and the phone's orientation. */
export function useStageLayout(): StageLayout {
  const layout = useFootballStore((state) => state.layout)
  const isLandscape = useMediaQuery('(orientation: landscape)')
  const holdsColumns = useMediaQuery(HOLDS_COLUMNS)
  const tilt = useTiltSide(layout !== 'portrait')
  const wide = layout === 'landscape' || (layout === 'auto' && (tilt !== 'portrait' || holdsColumns))
  const turned = !wide || isLandscape ? 0 : tilt === 'right' ? -90 : 90
  return { wide, turned }
}

/** Converts a touch position to the coordinates of the rotated stage. */
export function toStage({ top, right, bottom, left }: DOMRect, turned: StageLayout['turned'], x: number, y: number): Point {
  if (turned === 90) return { x: y - top, y: right - x }
  return turned === -90 ? { x: bottom - y, y: x - left } : { x: x - left, y: y - top }
}

type Inset = Partial<Record<'top' | 'bottom' | 'left' | 'right', number>>
export const insetStyle = ({ top = 0, right = 0, bottom = 0, left = 0 }: Inset): CSSProperties => ({ top, right, bottom, left })

/**
 * The space that the bars take from the stage: above and below the pitch, or beside it. In landscape, the score and the reactions cover the
 * boards.
 */
export function useInset(wide: boolean, first: RefObject<HTMLElement | null>, second: RefObject<HTMLElement | null>): Inset {
  const [inset, setInset] = useState<Inset>({})
  useLayoutEffect(() => {
    const bars = [first.current, second.current]
    const measureBars = () => {
      const [one, other] = bars.map((bar) => (wide ? bar?.offsetWidth : bar?.offsetHeight))
      if (!one || !other) return
      if (!wide) return setInset({ top: one, bottom: other })
      const { paddingTop, paddingBottom } = getComputedStyle(bars[0]!)
      setInset({ left: one, right: other, top: Number.parseFloat(paddingTop), bottom: Number.parseFloat(paddingBottom) })
    }
    measureBars()
    const sizes = new ResizeObserver(measureBars)
    for (const bar of bars) if (bar) sizes.observe(bar)
    return () => sizes.disconnect()
  }, [wide, first, second])
  return inset
}
