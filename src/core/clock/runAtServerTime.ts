import { clamp } from '#/lib/clamp'
import { onForeground } from '#/lib/foreground'
import { HOUR } from '#/lib/time'
import { onClockSet, serverNow } from './serverClock'

/** Longer timeouts than 25 days end at once. */
const MAX_WAIT_MS = HOUR

/**
 * For stores whose state ends at a moment, such as a membership. Calls `run` when the server's clock reaches it, and after a sleep of the
 * phone as soon as the user returns. The returned function sets the moment; null cancels it.
 */
export function runAtServerTime(run: () => unknown): (moment: number | null) => void {
  let end: number | null = null
  let timer: ReturnType<typeof setTimeout> | undefined
  function scheduleCheck(): void {
    clearTimeout(timer)
    if (end !== null) timer = setTimeout(checkTime, clamp(end - serverNow(), 0, MAX_WAIT_MS))
  }
  function checkTime(): void {
    const isOver = end !== null && end <= serverNow()
    if (isOver) end = null
    scheduleCheck()
    if (isOver) run()
  }
  onForeground(checkTime)
  onClockSet(checkTime)
  return (moment) => {
    if (moment === end) return
    end = moment
    scheduleCheck()
  }
}
