import { SECOND } from '#/lib/time'
import type { Coupon } from './coupons'
import { recordPrize, type SpinRecord } from './wheelStore'

/** The server creates a spin's coupon shortly before it records the spin. */
const MOMENT = SECOND

/**
 * The coupon of a prize. Its code may be only the start of the coupon's, which other coupons share. Then it is the first one won after
 * `since`, or the newest. The list begins with the newest.
 */
export function couponOfPrize(ref: string | undefined, coupons: readonly Coupon[], since?: number): Coupon | null {
  const alike = ref ? coupons.filter(({ code }) => code === ref || code.startsWith(`${ref}-`)) : []
  return (since === undefined ? alike[0] : alike.findLast(({ at }) => at >= since - MOMENT)) ?? null
}

/** The coupon of an earlier spin. */
export function couponOfRecord(record: SpinRecord, coupons: readonly Coupon[]): Coupon | null {
  if (record.coupon) return coupons.find(({ code }) => code === record.coupon?.code) ?? record.coupon
  const prize = record.opening?.prize ?? recordPrize(record)
  return prize?.kind === 'promo' ? couponOfPrize(prize.ref, coupons, record.at) : null
}
