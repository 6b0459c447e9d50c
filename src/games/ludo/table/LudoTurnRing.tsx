import { useEffect, useEffectEvent, useState } from 'react'
import { serverNow } from '#/core/clock/serverClock'
import { useSecondsUntil } from '#/core/clock/useNow'
import { SECOND } from '#/lib/time'
import { cn } from '#/ui/kit/cn'

const URGENT_S = 3

interface LudoTurnRingProps {
  /** A new value restarts the clock. */
  turnKey: string
  active: boolean
  /** Duration of the turn in seconds. */
  steps: number
  /** Around an avatar, or around the square button of the die. */
  shape?: 'round' | 'key'
  /** Called in each of the last seconds. */
  onWarning?: (left: number) => void
}

/** The time left in a turn, as a ring that shrinks every second. */
export function LudoTurnRing({ turnKey, active, steps, shape = 'round', onWarning }: LudoTurnRingProps) {
  const clock = `${turnKey} ${active} ${steps}`
  const [run, setRun] = useState(() => ({ clock, end: serverNow() + steps * SECOND }))
  if (run.clock !== clock) setRun({ clock, end: serverNow() + steps * SECOND })
  const seconds = useSecondsUntil(active ? run.end : null)
  const left = active ? Math.min(steps, seconds) : steps
  const warnOfTimeout = useEffectEvent((last: number) => onWarning?.(last))
  useEffect(() => {
    if (active && left >= 1 && left < steps && left <= URGENT_S) warnOfTimeout(left)
  }, [active, left, steps])

  const look = { pathLength: 1, strokeDasharray: '1 1', strokeDashoffset: 1 - left / steps, strokeLinecap: 'round' as const }
  return (
    <svg
      viewBox="0 0 120 120"
      fill="none"
      aria-hidden="true"
      className={cn('turn-ring', `is-${shape}`, active && left <= URGENT_S && 'is-urgent')}
    >
      {shape === 'round' ? (
        <>
          <circle cx="60" cy="60" r="55" opacity={active ? 0.3 : 0.9} />
          {active && <circle cx="60" cy="60" r="55" {...look} />}
        </>
      ) : (
        <>
          <rect x="3" y="3" width="114" height="114" rx="40" opacity=".18" />
          <rect x="3" y="3" width="114" height="114" rx="40" {...look} />
        </>
      )}
    </svg>
  )
}
