import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { persisted } from '#/core/storage/persistedStore'
import { fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { DAY, daysUntil } from '#/lib/time'

const LIFE_MS = 7 * DAY

/** A won discount code. Times are epoch milliseconds. */
export interface Coupon {
  code: string
  at: number
  expiresAt: number
  usedAt?: number
}

/** Converts a coupon from the server or from storage; null if it has no code. */
export function parseCoupon(value: unknown): Coupon | null {
  const { code, at, expiresAt, usedAt } = fieldsOf(value)
  const text = textOf(code)
  if (!text) return null
  const used = numberOf(usedAt)
  return { code: text, at: numberOf(at) ?? 0, expiresAt: numberOf(expiresAt) ?? 0, ...(used !== null && { usedAt: used }) }
}

const newestFirst = (list: readonly Coupon[]) => [...list].sort((a, b) => b.at - a.at)

interface CouponState {
  /** The newest first. */
  list: Coupon[]
  add: (code: string) => Coupon
  /** Returns the coupon with this code, and adds it if it is unknown. */
  find: (code: string) => Coupon
  /** Replaces the list with the server's. With `merge`, only adds new codes. */
  hydrate: (list: readonly unknown[], options?: { merge?: boolean }) => void
}

export const useCouponStore = create<CouponState>()(
  persisted(
    (set, get) => ({
      list: [],
      add: (code) => {
        const at = serverNow()
        const coupon = { code, at, expiresAt: at + LIFE_MS }
        set({ list: [coupon, ...get().list] })
        return coupon
      },
      find: (code) => get().list.find((coupon) => coupon.code === code) ?? get().add(code),
      hydrate: (values, { merge = false } = {}) => {
        const given = values.flatMap((value) => parseCoupon(value) ?? [])
        const { list } = get()
        const fresh = merge ? given.filter(({ code }) => !list.some((known) => known.code === code)) : given
        if (!merge || fresh.length) set({ list: newestFirst(merge ? [...fresh, ...list] : fresh) })
      },
    }),
    {
      name: 'kv.coupons',
      scope: 'firstAccount',
      version: 1,
      read: ({ list }) => ({ list: optionalList<object>(list, 'object').flatMap((value) => parseCoupon(value) ?? []) }),
    },
  ),
)

export const couponMsLeft = ({ expiresAt }: Coupon, now = serverNow()): number => Math.max(0, expiresAt - now)
export const couponDaysLeft = (coupon: Coupon, now = serverNow()): number => daysUntil(coupon.expiresAt, now)
export const isCouponUsable = (coupon: Coupon, now = serverNow()): boolean => !coupon.usedAt && couponMsLeft(coupon, now) > 0
export const usableCoupons = (list: readonly Coupon[], now = serverNow()): Coupon[] => list.filter((coupon) => isCouponUsable(coupon, now))
