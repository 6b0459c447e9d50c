import type { CSSProperties, RefObject } from 'react'
import { useStore } from 'zustand'
import { useT } from '#/core/i18n/hooks'
import type { FootballSide } from '../world'
import type { GoalMoment, MatchEffects } from './createMatchEffects'
import { GoalConfetti } from './GoalConfetti'
import { GoalFlyer } from './GoalFlyer'
import { sideColor } from './useMatchTalk'

/** The confetti starts at the goal in which the ball is. */
function burstFrom(side: FootballSide, bottom: FootballSide | null) {
  if (!bottom) return side === 'a' ? { x: 96, y: 50, toward: 180, spread: 55 } : { x: 4, y: 50, toward: 0, spread: 55 }
  return side === bottom ? { x: 50, y: 4, toward: 90, spread: 55 } : { x: 50, y: 96, toward: -90, spread: 55 }
}

interface MatchMomentsProps {
  director: MatchEffects
  order: readonly [FootballSide, FootballSide]
  /** The side whose goal is at the bottom; null for a landscape pitch. */
  bottom: FootballSide | null
  mySide: FootballSide | null
  /** The match version at which the user's turn began; null if it isn't their turn. */
  turn: number | null
  hint: boolean
  slow: boolean
  digits: RefObject<HTMLElement | null>
  stage: RefObject<HTMLElement | null>
  inset: CSSProperties
}

/** Temporary messages and effects above the pitch. Touches pass through. */
export function MatchMoments({ director, order, bottom, mySide, turn, hint, slow, digits, stage, inset }: MatchMomentsProps) {
  const t = useT()
  const { goal, notice } = useStore(director.moments)
  return (
    <>
      <div className="fm-over" data-wide={!bottom || undefined} style={inset}>
        {goal && <GoalBanner key={`goal${goal.n}`} goal={goal} bottom={bottom} />}
        {!goal && turn !== null && mySide && (
          <p key={`turn${turn}`} role="status" className="fm-turn passes" style={{ '--side': sideColor(mySide) } as CSSProperties}>
            {t('football.match.turn.yours')}
          </p>
        )}
        {notice && (
          <p key={`notice${notice.n}`} role="status" className="fm-notice">
            {t(notice.text, { name: notice.name ?? '' })}
          </p>
        )}
        {slow && (
          <p role="status" className="fm-notice is-slow">
            {t('football.match.slow')}
          </p>
        )}
        {hint && <p className="fm-hint">{t('football.hint.drag')}</p>}
      </div>
      {goal && <GoalFlyer key={goal.n} goal={goal} order={order} wide={!bottom} digits={digits} stage={stage} />}
    </>
  )
}

function GoalBanner({ goal, bottom }: { goal: GoalMoment; bottom: FootballSide | null }) {
  const t = useT()
  const color = sideColor(goal.side)
  return (
    <>
      <GoalConfetti color={color} from={burstFrom(goal.side, bottom)} />
      <p role="status" className="fm-goal passes" style={{ '--side': color } as CSSProperties}>
        {t('football.match.goal')}
      </p>
    </>
  )
}
