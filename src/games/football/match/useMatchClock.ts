import { type RefObject, useEffect, useLayoutEffect, useState } from 'react'
import { serverMsUntil } from '#/core/net/serverClock'
import { useNow } from '#/core/net/useNow'
import { DAY, MINUTE, SECOND } from '#/lib/time'
import { playSfx } from '#/ui/sound/sfx'
import type { PitchCanvasHandle } from '../stage/pitchStage'
import type { FootballSide } from '../world'

const TICK_MS = 250
/** With less left a shot would come too late. */
const TOO_LATE_MS = 250
const LAST_SECONDS_MS = 3200

/** How long it is until a moment of the server's, in ms, with every second. */
export function useMsLeft(until: number | null): number {
  const now = useNow(SECOND, until)
  return until === null ? 0 : Math.max(0, until - now)
}

/** How long a turn is as a whole: what was left of it when it began to run. */
export function useTurnSpan(deadline: number | null, busy: boolean): number {
  const [span, setSpan] = useState(12_000)
  useLayoutEffect(() => {
    if (!busy && deadline !== null) setSpan(Math.min(MINUTE, Math.max(3000, serverMsUntil(deadline))))
  }, [deadline, busy])
  return span
}

/** Whether the turn is as good as over. */
export function useTooLate(deadline: number | null): boolean {
  const end = deadline && deadline - TOO_LATE_MS
  const now = useNow(DAY, end)
  return end !== null && end <= now
}

interface PitchClock {
  side: FootballSide | null
  /** Null while no turn runs. */
  deadline: number | null
  span: number
  mine: boolean
}

/** Counts the turn down on the pitch itself, and aloud at the end of one's own. */
export function usePitchClock(pitch: RefObject<PitchCanvasHandle | null>, { side, deadline, span, mine }: PitchClock): void {
  useEffect(() => {
    if (!side || deadline === null) return
    const canvas = pitch.current
    const tick = () => {
      const left = serverMsUntil(deadline)
      canvas?.clock({ side, seconds: Math.ceil(left / 1000), frac: Math.min(1, left / span) })
      if (mine && left > 200 && left <= LAST_SECONDS_MS) playSfx('clock-tick')
    }
    tick()
    const timer = setInterval(tick, TICK_MS)
    return () => {
      clearInterval(timer)
      canvas?.clock(null)
    }
  }, [pitch, side, deadline, span, mine])
}
