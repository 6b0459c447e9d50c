import { serverNow } from '#/core/clock/serverClock'
import { HOUR } from '#/lib/time'

/** When a reminder may show again after "later", and for which release. */
export interface Snooze<Release> {
  snoozedUntil: number | null
  snoozedFor: Release | null
}

export const NOT_SNOOZED: Snooze<never> = { snoozedUntil: null, snoozedFor: null }

/** Lasts at least an hour. */
export const snoozeFor = <Release>(hours: number, release: Release): Snooze<Release> => ({
  snoozedUntil: serverNow() + Math.max(1, hours) * HOUR,
  snoozedFor: release,
})

export const isSnoozed = <Release>({ snoozedUntil, snoozedFor }: Snooze<Release>, release: Release): boolean =>
  snoozedFor === release && serverNow() < (snoozedUntil ?? 0)

const UPDATE_NAG_HOURS = 24

/** Duration of "later" in hours: the server's value if it is valid. */
export const nagHours = (lever: unknown): number => (Number.isFinite(lever) && Number(lever) > 0 ? Number(lever) : UPDATE_NAG_HOURS)
