import type { Coupon } from './coupons'
import { recordPrize, type SpinRecord } from './wheelStore'

/** The coupon of an earlier spin. Those of this device aren't named in it, but they lie in the same order, the newest first. */
export function couponOfRecord(
  record: SpinRecord,
  history: readonly SpinRecord[],
  coupons: readonly Coupon[],
  live: boolean,
): Coupon | null {
  if (record.coupon) return coupons.find(({ code }) => code === record.coupon?.code) ?? record.coupon
  if (live || recordPrize(record)?.kind !== 'promo') return null
  const since = history.filter((one) => one.at >= record.at && recordPrize(one)?.kind === 'promo')
  return coupons[since.length - 1] ?? null
}
