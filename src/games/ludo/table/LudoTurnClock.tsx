import { useSecondsUntil } from '#/core/clock/useNow'
import { useNum } from '#/core/i18n/hooks'
import { cn } from '#/ui/kit/cn'

const RADIUS = 9
const ROUND = 2 * Math.PI * RADIUS
const URGENT_S = 3

/** Seconds left in the turn, in server time. */
export function LudoTurnClock({ deadlineAt, seconds }: { deadlineAt: number | null; seconds: number }) {
  const num = useNum()
  const left = useSecondsUntil(deadlineAt)
  if (deadlineAt === null) return null
  return (
    <span className={cn('ludo-clock', left <= URGENT_S && 'is-urgent')}>
      <svg viewBox="0 0 22 22" fill="none" aria-hidden="true">
        <circle cx="11" cy="11" r={RADIUS} opacity=".25" />
        <circle
          cx="11"
          cy="11"
          r={RADIUS}
          strokeDasharray={ROUND}
          strokeDashoffset={ROUND * (1 - Math.min(1, left / Math.max(1, seconds)))}
        />
      </svg>
      {num(left)}
    </span>
  )
}
