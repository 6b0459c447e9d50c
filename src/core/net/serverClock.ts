import { elapsedSince } from '#/lib/elapsedSince'

const SMALLEST_OFFSET_MS = 1500
const SAMPLE_LIFE_MS = 300_000
const LONGEST_TRIP_MS = 8000

let offset = 0
let bestTrip = Number.POSITIVE_INFINITY
let sampledAt = 0

/** Takes a reply's `Date`. The quicker the round trip, the better the sample; an old one gives way to any. */
export function noteServerTime(serverTime: number, roundTrip: number): void {
  if (!(serverTime > 0 && serverTime < Number.POSITIVE_INFINITY && roundTrip >= 0 && roundTrip <= LONGEST_TRIP_MS)) return
  if (elapsedSince(sampledAt) <= SAMPLE_LIFE_MS && roundTrip >= bestTrip) return
  const now = Date.now()
  offset = serverTime + roundTrip / 2 - now
  bestTrip = roundTrip
  sampledAt = now
}

/** Now, by the server's clock. `Date` counts whole seconds, so a small difference counts as none. */
export const serverNow = (): number => Date.now() + (Math.abs(offset) < SMALLEST_OFFSET_MS ? 0 : offset)

export const serverMsUntil = (deadline: number | null | undefined): number => (deadline ? Math.max(0, deadline - serverNow()) : 0)
