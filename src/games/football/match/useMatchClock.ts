import { type RefObject, useEffect, useLayoutEffect, useState } from 'react'
import { serverMsUntil } from '#/core/clock/serverClock'
import { useNow } from '#/core/clock/useNow'
import { playSfx } from '#/core/sound/sfx'
import { clamp } from '#/lib/clamp'
import { DAY, MINUTE, SECOND } from '#/lib/time'
import type { FootballSide } from '../rules/world'
import type { PitchCanvasHandle } from '../stage/pitchStage'

const TICK_MS = 250
/** With less time than this, a shot would reach the server too late. */
const TOO_LATE_MS = 250
const LAST_SECONDS_MS = 3200

/** Ms until a server time. Updates every second. */
export function useMsLeft(until: number | null): number {
  const now = useNow(SECOND, until)
  return until === null ? 0 : Math.max(0, until - now)
}

/** The total duration of a turn in ms, which is the time left when it starts. */
export function useTurnSpan(deadline: number | null, busy: boolean): number {
  const [span, setSpan] = useState(12_000)
  useLayoutEffect(() => {
    if (!busy && deadline !== null) setSpan(clamp(serverMsUntil(deadline), 3000, MINUTE))
  }, [deadline, busy])
  return span
}

/** Whether there is too little time left for a shot. */
export function useIsTooLate(deadline: number | null): boolean {
  const end = deadline && deadline - TOO_LATE_MS
  const now = useNow(DAY, end)
  return end !== null && end <= now
}

interface PitchClock {
  side: FootballSide | null
  /** Null if no turn is running. */
  deadline: number | null
  span: number
  mine: boolean
}

/** Shows the turn's countdown on the pitch. The last seconds of the user's own turn also tick. */
export function usePitchClock(pitch: RefObject<PitchCanvasHandle | null>, { side, deadline, span, mine }: PitchClock): void {
  useEffect(() => {
    if (!side || deadline === null) return
    const canvas = pitch.current
    const updateClock = () => {
      const left = serverMsUntil(deadline)
      canvas?.clock({ side, seconds: Math.ceil(left / 1000), frac: Math.min(1, left / span) })
      if (mine && left > 200 && left <= LAST_SECONDS_MS) playSfx('clock-tick')
    }
    updateClock()
    const timer = setInterval(updateClock, TICK_MS)
    return () => {
      clearInterval(timer)
      canvas?.clock(null)
    }
  }, [pitch, side, deadline, span, mine])
}
