import { useNow } from '#/core/clock/useNow'
import { SECOND } from '#/lib/time'

const TENTH = SECOND / 10
const TENTHS_BELOW = 20 * SECOND

/** Ms until a server time, rounded to what the clock shows: seconds, and near the end tenths of a second. */
export function useTimeLeft(deadline: number | null): number {
  const second = useNow(SECOND, deadline)
  const isClose = deadline !== null && deadline - second <= TENTHS_BELOW
  const tenth = useNow(isClose && TENTH, deadline)
  if (deadline === null) return 0
  const left = Math.max(0, deadline - (isClose ? tenth : second))
  return isClose ? Math.round(left / TENTH) * TENTH : Math.ceil(left / SECOND) * SECOND
}
