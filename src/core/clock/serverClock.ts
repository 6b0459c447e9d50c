import { captureError } from '#/core/crash'
import { phoneKey } from '#/core/storage/persistedStore'
import { readText, writeText } from '#/core/storage/storedText'
import { SECOND } from '#/lib/time'

const SMALLEST_OFFSET_MS = 1.5 * SECOND
const MAX_TRIP_MS = 8 * SECOND
const KEY = phoneKey('kv.clock')

/** How far the server's clock is ahead of the phone's. Kept, so that a start without network is right too. */
let offset = Number(readText(KEY)) || 0
let keptOffset = offset
/** Whether a response in this run had a readable `Date`. */
let hasDate = false
/** Before that, the phone's date may be wrong by years. */
export const isClockConfirmed = (): boolean => hasDate
/** Whether a missing `Date` has been reported. */
let isMissed = false
const listeners = new Set<() => void>()

/**
 * Corrects the clock by the `Date` of a response, which the server wrote in whole seconds at some moment of the round trip. A correction
 * stays until a response contradicts it, so that a slow response doesn't shift a clock that is right.
 */
export function noteServerTime(serverTime: number, roundTrip: number): void {
  if (Number.isNaN(serverTime)) reportMissingDate()
  if (!(serverTime > 0 && serverTime < Number.POSITIVE_INFINITY && roundTrip >= 0 && roundTrip <= MAX_TRIP_MS)) return
  hasDate = true
  const ahead = serverTime - Date.now()
  if (ahead <= offset && offset <= ahead + roundTrip + SECOND) return
  setClockOffset(ahead + roundTrip / 2)
}

/** Without a `Date`, a wrong clock on the phone stays wrong. One report per run is enough. */
function reportMissingDate(): void {
  if (!isMissed) captureError(new Error('api: a reply has no readable Date (see Access-Control-Expose-Headers)'))
  isMissed = true
}

/**
 * A less exact correction for when no response had a `Date`: something has just begun, lasts `length` ms and ends at `end`. Errors that are
 * smaller than `length` aren't corrected.
 */
export function noteDeadline(end: number, length: number): void {
  const left = end - serverNow()
  if (!hasDate && end && (left < -length || left > 2 * length)) setClockOffset(end - length - Date.now())
}

function setClockOffset(ms: number): void {
  offset = Math.round(ms)
  if (Math.abs(offset - keptOffset) < SMALLEST_OFFSET_MS) return
  keptOffset = offset
  writeText(KEY, String(offset))
  for (const listener of listeners) listener()
}

/** Calls the listener when the clock correction changes. */
export function onClockSet(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

/**
 * The current time by the server's clock, because the phone's may be wrong by a day. Small differences are ignored, because the server
 * sends whole seconds. Components use `useNow`. Use `performance.now()` for order and durations.
 */
export const serverNow = (): number => Date.now() + (Math.abs(offset) < SMALLEST_OFFSET_MS ? 0 : offset)

/** The phone's date is earlier than this build. Then it takes every certificate for not yet valid, and no request gets through. */
export const isPhoneDateWrong = (): boolean => Date.now() < Number(import.meta.env.VITE_BUILT_AT)

export const serverMsUntil = (deadline: number | null | undefined): number => (deadline ? Math.max(0, deadline - serverNow()) : 0)

/** Milliseconds between a moment and now. After a clock correction, the moment may be in the future. */
export const elapsedSince = (moment: number): number => Math.abs(serverNow() - moment)
