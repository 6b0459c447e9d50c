import { type CSSProperties, type RefObject, useLayoutEffect, useState } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { langAndDir } from '#/core/text/langAndDir'
import { clamp } from '#/lib/clamp'
import type { FootballSide } from '../rules/world'
import { FLYER_MS, type GoalMoment } from './createMatchEffects'
import { sideColor } from './useMatchTalk'

interface GoalFlyerProps {
  goal: GoalMoment
  order: readonly [FootballSide, FootballSide]
  /** The pitch is in landscape, where the sides have the same places in all languages. */
  wide: boolean
  /** The score's element, where the flight starts, and the common parent. */
  digits: RefObject<HTMLElement | null>
  stage: RefObject<HTMLElement | null>
}

/** An element's position within the stage. Uses offsets, because the stage may be rotated. */
function rectWithin(stage: HTMLElement, element: HTMLElement) {
  let [x, y] = [0, 0]
  for (let box: HTMLElement | null = element; box && box !== stage; box = box.offsetParent as HTMLElement | null) {
    x += box.offsetLeft
    y += box.offsetTop
  }
  return { x, y, w: element.offsetWidth, h: element.offsetHeight }
}

/** After a goal, a copy of the score flies to the pitch, counts up and returns. */
export function GoalFlyer({ goal, order, wide, digits, stage }: GoalFlyerProps) {
  const t = useT()
  const num = useNum()
  const [way, setWay] = useState<CSSProperties | null>(null)
  useLayoutEffect(() => {
    const [from, room] = [digits.current, stage.current]
    if (!from?.offsetWidth || !room?.offsetWidth) return
    const { x, y, w, h } = rectWithin(room, from)
    const scale = clamp((0.62 * room.offsetWidth) / Math.max(1, w), 1.4, 2.3)
    setWay({
      left: x,
      top: y,
      width: w,
      height: h,
      animationDuration: `${FLYER_MS}ms`,
      '--x': `${room.offsetWidth / 2 - x - w / 2}px`,
      '--y': `${0.56 * room.offsetHeight - y - h / 2}px`,
      '--k': scale,
    } as CSSProperties)
  }, [digits, stage])
  if (!way) return null
  const { side, before, after, name, coins } = goal
  return (
    <div aria-hidden="true" className="fm-flyer" style={way}>
      <b className="fm-score" dir={wide ? 'ltr' : undefined}>
        {order.map((team, k) => (
          <span key={team} className="contents">
            {k === 1 && <span className="fm-colon">–</span>}
            <span className="fm-roll" style={{ color: sideColor(team) }}>
              {team === side ? (
                <span className="fm-rolling" style={{ animationDuration: `${FLYER_MS}ms` }}>
                  <span>{num(before[team])}</span>
                  <span>{num(after[team])}</span>
                </span>
              ) : (
                num(after[team])
              )}
            </span>
          </span>
        ))}
      </b>
      <span className="fm-scorer passes" style={{ '--passes': `${FLYER_MS}ms` } as CSSProperties}>
        <i style={{ background: sideColor(side) }} />
        {name && (
          <span {...langAndDir(name)} className="truncate">
            {name}
          </span>
        )}
        {coins !== null && coins > 0 && <b className="text-gold">{t('football.goal.coins', { n: num(coins) })}</b>}
      </span>
    </div>
  )
}
