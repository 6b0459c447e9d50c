import { onReturnOrReconnect } from '#/core/net/connection/onReturnOrReconnect'
import { HOUR, MINUTE, SECOND } from '#/lib/time'
import { onClockSet, serverMsUntil, serverNow } from './serverClock'
import { serverDayStart } from './serverDay'

/** Interval in ms between checks for a new day. The server's midnight always falls on one of them. */
const QUARTER_MS = HOUR / 4
/** After this time, a server that still reports the old day is asked again. */
const LATE_MS = 5 * MINUTE
/** By then the server's day has certainly changed. The random part spreads the requests of all phones. */
const AFTER_MS = 2 * SECOND + Math.random() * 8 * SECOND

const listeners = new Set<() => void>()
let today = serverDayStart()
/** When the server's day ends, as reported by the server. */
let serverDayEnds: number | null = null
let timer: ReturnType<typeof setTimeout> | undefined

/** Waits while the app is in the background, so that a day on which the user doesn't open the app isn't counted. */
function checkDayChange(): void {
  scheduleDayCheck()
  if (typeof document !== 'undefined' && document.hidden) return
  const isOver = serverDayEnds !== null && serverNow() >= serverDayEnds
  if (today === serverDayStart() && !isOver) return
  today = serverDayStart()
  if (isOver) serverDayEnds = null
  for (const listener of [...listeners]) listener()
}

function scheduleDayCheck(): void {
  clearTimeout(timer)
  const quarter = QUARTER_MS - (serverNow() % QUARTER_MS)
  timer = setTimeout(checkDayChange, Math.min(quarter, serverMsUntil(serverDayEnds) || quarter) + AFTER_MS)
}

let isWatching = false
function watchDayChange(): void {
  if (isWatching) return
  isWatching = true
  scheduleDayCheck()
  onReturnOrReconnect(checkDayChange)
  onClockSet(checkDayChange)
}

/**
 * Calls `run` when a new day has begun on the server: soon after its midnight if the app is open, otherwise when the user returns. Data
 * that the server counts by days or weeks doesn't need this, because the session sync reloads it then. Components that only show the date
 * use `useToday`. Returns a function that removes the listener.
 */
export function onNewDay(run: () => void): () => void {
  watchDayChange()
  listeners.add(run)
  return () => listeners.delete(run)
}

export function noteServerDay(endsAt: number | null): void {
  serverDayEnds = endsAt && (serverMsUntil(endsAt) ? endsAt : serverNow() + LATE_MS)
  if (isWatching) scheduleDayCheck()
}
