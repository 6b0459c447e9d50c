import type { CSSProperties } from 'react'
import { useStore } from 'zustand'
import { useT } from '#/core/i18n/hooks'
import { useChannelReady } from '#/core/realtime/useChannelReady'
import { useNetQuality } from '../../platform/match/netQuality'
import { matchChannel } from '../../platform/match/transport'
import { useFootballStore } from '../footballStore'
import type { FootballSide } from '../rules/world'
import type { GoalMoment } from './createMatchEffects'
import { GoalConfetti } from './GoalConfetti'
import { GoalFlyer } from './GoalFlyer'
import { useMatch } from './matchTools'
import { useIsTooLate } from './useMatchClock'
import { sideColor } from './useMatchTalk'

/** The confetti starts at the goal in which the ball is. */
function confettiOrigin(side: FootballSide, bottom: FootballSide | null) {
  if (!bottom) return side === 'a' ? { x: 96, y: 50, toward: 180, spread: 55 } : { x: 4, y: 50, toward: 0, spread: 55 }
  return side === bottom ? { x: 50, y: 4, toward: 90, spread: 55 } : { x: 50, y: 96, toward: -90, spread: 55 }
}

/** Temporary messages and effects above the pitch. Touches pass through. */
export function MatchMoments({ inset }: { inset: CSSProperties }) {
  const t = useT()
  const { sync, effects, screen, view, wide, runs, own, isMyTurn, deadline, order } = useMatch()
  const { goal, notice } = useStore(effects.moments)
  const { isAiming, aimedIn } = useStore(screen)
  const isLate = useIsTooLate(deadline)
  const hintSeen = useFootballStore((football) => football.hintSeen)
  const isLive = useChannelReady(matchChannel(sync.id))
  const isSlow = useNetQuality((quality) => quality.slow)
  /** The side whose goal is at the bottom; null for a landscape pitch. */
  const bottom = wide ? null : own
  return (
    <>
      <div className="fm-over" data-wide={wide || undefined} style={inset}>
        {goal && <GoalBanner key={`goal${goal.n}`} goal={goal} bottom={bottom} />}
        {!goal && isMyTurn && aimedIn !== view.version && (
          <p key={`turn${view.version}`} role="status" className="fm-turn passes" style={{ '--side': sideColor(own) } as CSSProperties}>
            {t('football.match.turn.yours')}
          </p>
        )}
        {notice && (
          <p key={`notice${notice.n}`} role="status" className="fm-notice">
            {t(notice.text, { name: notice.name ?? '' })}
          </p>
        )}
        {runs && (!isLive || isSlow) && (
          <p role="status" className="fm-notice is-slow">
            {t('football.match.slow')}
          </p>
        )}
        {isMyTurn && !isLate && !hintSeen && !isAiming && <p className="fm-hint">{t('football.hint.drag')}</p>}
      </div>
      {goal && <GoalFlyer key={goal.n} goal={goal} order={order} wide={wide} digits={effects.digits} stage={effects.stage} />}
    </>
  )
}

function GoalBanner({ goal, bottom }: { goal: GoalMoment; bottom: FootballSide | null }) {
  const t = useT()
  const color = sideColor(goal.side)
  return (
    <>
      <GoalConfetti color={color} from={confettiOrigin(goal.side, bottom)} />
      <p role="status" className="fm-goal passes" style={{ '--side': color } as CSSProperties}>
        {t('football.match.goal')}
      </p>
    </>
  )
}
