import { phoneText } from '#/lib/keptStore'
import { readText, writeText } from '#/lib/storedText'
import { MINUTE, SECOND } from '#/lib/time'

const SMALLEST_OFFSET_MS = 1.5 * SECOND
const SAMPLE_LIFE_MS = 5 * MINUTE
const LONGEST_TRIP_MS = 8 * SECOND
const KEY = phoneText('kv.clock')

/** How far the server's clock is ahead of the phone's. Kept, so that a start without network is right too. */
let offset = Number(readText(KEY)) || 0
let keptOffset = offset
let bestTrip = Number.POSITIVE_INFINITY
let sampledAt = 0
const listeners = new Set<() => void>()

/** Takes a reply's `Date`. The quicker the round trip, the better the sample; an old one gives way to any. */
export function noteServerTime(serverTime: number, roundTrip: number): void {
  if (!(serverTime > 0 && serverTime < Number.POSITIVE_INFINITY && roundTrip >= 0 && roundTrip <= LONGEST_TRIP_MS)) return
  const now = Date.now()
  // Where the phone's clock was set back meanwhile, the sample is no younger for it.
  if (Math.abs(now - sampledAt) <= SAMPLE_LIFE_MS && roundTrip >= bestTrip) return
  offset = Math.round(serverTime + roundTrip / 2 - now)
  bestTrip = roundTrip
  sampledAt = now
  if (Math.abs(offset - keptOffset) < SMALLEST_OFFSET_MS) return
  keptOffset = offset
  writeText(KEY, String(offset))
  for (const listener of listeners) listener()
}

/** Hears when the clock was put right. */
export function onClockSet(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

/**
 * Now, by the server's clock: the phone's own may be a day off. `Date` counts whole seconds, so a small difference counts as none.
 * Components take the time from `useNow`; what happened before what, and how long it took, is told by `performance.now()`.
 */
export const serverNow = (): number => Date.now() + (Math.abs(offset) < SMALLEST_OFFSET_MS ? 0 : offset)

export const serverMsUntil = (deadline: number | null | undefined): number => (deadline ? Math.max(0, deadline - serverNow()) : 0)

/** Milliseconds since a moment. One that lies ahead, because the clock was put right meanwhile, must not count as fresh for hours. */
export const elapsedSince = (moment: number): number => Math.abs(serverNow() - moment)
