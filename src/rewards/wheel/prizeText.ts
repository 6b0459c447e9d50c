/*
 * Turns rewards and wheel sockets into the words and pictures shown for them. A socket and a stake
 * first become a reward, which is then worded by its kind; pictures are chosen from the socket
 * itself. Coupons get their discount and remaining time here too.
 */
import { useNow } from '#/core/clock/useNow'
import { type Translate, useNum, useT } from '#/core/i18n/hooks'
import { MINUTE } from '#/lib/time'
import type { Reward } from '../reward'
import { type Coupon, couponDaysLeft, isCouponUsable } from './coupons'
import { type ChestId, chestOf, chestOfSocket, couponTierOf, type Socket, socketPrize, useWheelTables } from './wheelTables'

export interface PrizeText {
  title: string
  /**
   * Set for chests and coupons only.
   */
  note?: string
  /** The text on the disc, above the unit. */
  short: string
  unit: string
}

/** The discount shown if a coupon's code doesn't contain it, in percent. */
const USUAL_OFF = 50
/**
 * Tries the coupon table, then the first digits in the code, then the usual discount. If the table
 * doesn't know SAVE30, the result is 30; SAVE gives NaN and SAVE0 gives 0, and `||` turns both
 * into 50.
 */
export const couponOff = (code: string | undefined): number => couponTierOf(code)?.off ?? (Number(/\d+/.exec(code ?? '')?.[0]) || USUAL_OFF)

export function prizeText({ kind, amount = 0, ref }: Reward, t: Translate, num: (value: number) => string): PrizeText {
  const n = { n: num(kind === 'promo' ? couponOff(ref) : amount) }
  // Undefined for an unknown chest, so such a box falls through to the general text at the end.
  const chest = chestOf(ref)?.id
  if (kind === 'coin' || kind === 'gem') return { title: t(`wheel.prize.${kind}`, n), short: n.n, unit: t(`wheel.unit.${kind}`, n) }
  if (kind === 'box' && chest)
    return {
      title: t(`wheel.prize.box.${chest}`),
      note: t('wheel.prize.box.note'),
      short: t(`wheel.short.box.${chest}`),
      unit: t('wheel.unit.box'),
    }
  if (kind === 'promo')
    return {
      title: t('wheel.prize.promo', n),
      note: t('wheel.prize.promo.note'),
      short: t('wheel.short.promo', n),
      unit: t('wheel.unit.promo'),
    }
  return { title: t('wheel.prize.other'), short: '★', unit: t('wheel.prize.other') }
}

/**
 * Returns a function so that callers can word many rewards in a loop, where hooks aren't allowed.
 */
export function usePrizeText(): (reward: Reward) => PrizeText {
  const t = useT()
  const num = useNum()
  return (reward) => prizeText(reward, t, num)
}

/** The texts of a socket's prize at a stake. */
export function usePrizeLabel(): (socket: Socket, level: number) => PrizeText {
  const text = usePrizeText()
  const tables = useWheelTables()
  return (socket, level) => text(socketPrize(socket, level, tables))
}

const CHEST_ART = { 'wheel.bronze': 'box.bronze', 'wheel.silver': 'box.silver', 'wheel.legendary': 'box.legendary' } as const

/** The picture of each prize, and the fraction of its box that it fills. */
export const PRIZE_ART = {
  'coin.sm': { src: '/toys/coin.webp', share: 0.56 },
  'coin.md': { src: '/toys/coin.webp', share: 0.7 },
  'coin.lg': { src: '/toys/coins.webp', share: 0.86 },
  'gem.sm': { src: '/toys/gem.webp', share: 0.56 },
  'gem.lg': { src: '/toys/gems.webp', share: 0.76 },
  'box.bronze': { src: '/toys/chest-wood.webp', share: 0.72 },
  'box.silver': { src: '/toys/chest-silver.webp', share: 0.78 },
  'box.legendary': { src: '/toys/chest-legend.webp', share: 0.86 },
  promo: { src: '/toys/ticket.webp', share: 0.72 },
  other: { src: '/toys/giftbox.webp', share: 0.72 },
} as const
export type PrizeArtKey = keyof typeof PRIZE_ART

const chestArt = (id: ChestId): PrizeArtKey => CHEST_ART[id]

/**
 * Coins and gems go by the base amount, so their picture is the same at every stake: 15 coins are
 * small, 16 to 25 medium, 26 or more large. For a chest the stake does matter, as it selects which
 * chest the socket holds. The default tables are read at the call, without subscribing to changes.
 */
export function socketArt({ base }: Socket, level: number, tables = useWheelTables.getState()): PrizeArtKey {
  if (base.kind === 'coin') return base.amount <= 15 ? 'coin.sm' : base.amount <= 25 ? 'coin.md' : 'coin.lg'
  if (base.kind === 'gem') return base.amount <= 1 ? 'gem.sm' : 'gem.lg'
  return base.kind === 'box' ? chestArt(chestOfSocket(base.chests, level, tables)) : base.kind
}

/** How long a coupon is still valid, as a text. */
export function useCouponState(): (coupon: Coupon) => string {
  const t = useT()
  const num = useNum()
  const now = useNow(MINUTE)
  return (coupon) => {
    // Checked first because a used coupon isn't usable either and would otherwise be called
    // expired.
    if (coupon.usedAt) return t('coupon.used')
    return isCouponUsable(coupon, now) ? t('coupon.left', { n: num(couponDaysLeft(coupon, now)) }) : t('coupon.expired')
  }
}
