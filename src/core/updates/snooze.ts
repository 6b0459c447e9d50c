import { serverNow } from '#/core/net/serverClock'
import { HOUR } from '#/lib/time'

/** How long a reminder rests after "later", and which release it was said of. */
export interface Snooze<Release> {
  snoozedUntil: number | null
  snoozedFor: Release | null
}

export const NOT_SNOOZED: Snooze<never> = { snoozedUntil: null, snoozedFor: null }

/** At least an hour. */
export const snoozeFor = <Release>(hours: number, release: Release): Snooze<Release> => ({
  snoozedUntil: serverNow() + Math.max(1, hours) * HOUR,
  snoozedFor: release,
})

export const isSnoozed = <Release>({ snoozedUntil, snoozedFor }: Snooze<Release>, release: Release): boolean =>
  snoozedFor === release && serverNow() < (snoozedUntil ?? 0)

const UPDATE_NAG_HOURS = 24

/** How many hours a "later" lasts: the server's number, if it is one. */
export const nagHours = (lever: unknown): number => (Number.isFinite(lever) && Number(lever) > 0 ? Number(lever) : UPDATE_NAG_HOURS)
