import { SECOND } from '#/lib/time'
import type { Coupon } from './coupons'
import { recordPrize, type SpinRecord } from './wheelStore'

/** The server creates a spin's coupon shortly before it records the spin. */
const MOMENT = SECOND

/**
 * The coupon of a prize. Some servers send only the start of its code, which older coupons may share. Then it is the newest one won after
 * `since`.
 */
export const couponOfPrize = (ref: string | undefined, coupons: readonly Coupon[], since = 0): Coupon | null =>
  coupons.find(({ code }) => code === ref) ??
  coupons.find(({ code, at }) => !!ref && code.startsWith(`${ref}-`) && at >= since - MOMENT) ??
  null

/** The coupon of an earlier spin. Spins drawn on this device don't contain theirs, but both lists have the same order, the newest first. */
export function couponOfRecord(
  record: SpinRecord,
  history: readonly SpinRecord[],
  coupons: readonly Coupon[],
  live: boolean,
): Coupon | null {
  if (record.coupon) return coupons.find(({ code }) => code === record.coupon?.code) ?? record.coupon
  const inChest = record.opening?.prize
  if (inChest?.kind === 'promo') return couponOfPrize(inChest.ref, coupons, record.at)
  if (live || recordPrize(record)?.kind !== 'promo') return null
  const since = history.filter((one) => one.at >= record.at && recordPrize(one)?.kind === 'promo')
  return coupons[since.length - 1] ?? null
}
