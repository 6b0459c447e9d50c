import { create } from 'zustand'
import { clamp } from '#/lib/clamp'
import { type Fields, fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import type { Reward } from '../reward'

export const CHEST_IDS = ['wheel.bronze', 'wheel.silver', 'wheel.legendary'] as const
export type ChestId = (typeof CHEST_IDS)[number]

export const WHEEL_PAINTS = ['violet', 'blue', 'gold', 'ember'] as const
export type WheelPaint = (typeof WHEEL_PAINTS)[number]

/** A sector of the wheel. Each has a prize. */
export interface Socket {
  /** Its index, clockwise from the top. */
  at: number
  paint: WheelPaint
  /** The prize before it is multiplied by the stake. Boxes and coupons have a separate one for each stake. */
  base: { kind: 'coin' | 'gem'; amount: number } | { kind: 'box'; chests: readonly ChestId[] } | { kind: 'promo' | 'other' }
  /** Its weight in the draw. */
  odds: number
}

export type ChestPrize =
  | { kind: 'gift'; tier: number }
  | { kind: 'promo'; ref: string }
  | { kind: 'coin' | 'gem' | 'goldDays'; amount: number }
  /** This version of the app doesn't know it. */
  | { kind: 'other' }

interface ChestTable {
  id: ChestId
  /** Always paid, in addition to the drawn prize. */
  floor: { coins: number; gems: number }
  rows: readonly { prize: ChestPrize; odds: number }[]
}

interface CouponTier {
  off: number
  code: string
}

interface WheelTables {
  sockets: readonly Socket[]
  /** The factor by which each stake multiplies the prizes. */
  stakes: readonly number[]
  gemsPerStake: number
  /** The coupon of each stake. */
  coupons: readonly CouponTier[]
  /** The chest into which a video turns won coins, for each stake. */
  videoChests: readonly ChestId[]
  chests: Readonly<Record<ChestId, ChestTable>>
}

export const SOCKET_COUNT = 8
export const SOCKET_ANGLE = 360 / SOCKET_COUNT

/** Codes have the same format as the server's, which may append a hyphen and more characters. */
const couponTier = (off: number): CouponTier => ({ off, code: `GOLD${off}` })

const [bronze, silver, legendary] = CHEST_IDS

function chest(
  id: ChestId,
  coins: number,
  gifts: readonly [tier: number, odds: number][],
  off: number,
  money: readonly [kind: 'coin' | 'gem' | 'goldDays', amount: number, odds: number][],
  couponOdds: number,
): ChestTable {
  return {
    id,
    floor: { coins, gems: 0 },
    rows: [
      ...gifts.map(([tier, odds]) => ({ prize: { kind: 'gift', tier } as const, odds })),
      { prize: { kind: 'promo', ref: couponTier(off).code }, odds: couponOdds },
      ...money.map(([kind, amount, odds]) => ({ prize: { kind, amount }, odds })),
    ],
  }
}

export const BUILT_IN_TABLES: WheelTables = {
  sockets: [
    { at: 0, paint: 'violet', base: { kind: 'box', chests: [silver, silver, legendary, legendary, legendary] }, odds: 70 },
    { at: 1, paint: 'blue', base: { kind: 'coin', amount: 20 }, odds: 200 },
    { at: 2, paint: 'gold', base: { kind: 'gem', amount: 1 }, odds: 60 },
    { at: 3, paint: 'violet', base: { kind: 'box', chests: [bronze, bronze, bronze, silver, silver] }, odds: 310 },
    { at: 4, paint: 'blue', base: { kind: 'coin', amount: 90 }, odds: 80 },
    { at: 5, paint: 'gold', base: { kind: 'gem', amount: 3 }, odds: 20 },
    { at: 6, paint: 'ember', base: { kind: 'promo' }, odds: 120 },
    { at: 7, paint: 'blue', base: { kind: 'coin', amount: 50 }, odds: 140 },
  ],
  stakes: [2, 5, 15, 40, 100],
  gemsPerStake: 3,
  coupons: [20, 30, 40, 50, 70].map(couponTier),
  videoChests: [bronze, silver, silver, legendary, legendary],
  chests: {
    [bronze]: chest(
      bronze,
      4,
      [
        [1, 380],
        [2, 150],
      ],
      20,
      [
        ['coin', 15, 200],
        ['gem', 1, 70],
      ],
      200,
    ),
    [silver]: chest(
      silver,
      3,
      [
        [2, 325],
        [3, 170],
      ],
      40,
      [
        ['coin', 25, 160],
        ['gem', 1, 100],
        ['goldDays', 1, 25],
      ],
      220,
    ),
    [legendary]: chest(
      legendary,
      4,
      [
        [4, 320],
        [5, 120],
      ],
      70,
      [
        ['coin', 25, 150],
        ['gem', 1, 140],
        ['goldDays', 3, 40],
      ],
      230,
    ),
  },
}

/**
 * The contents of the wheel and its chests. The built-in tables are used until the server has sent its own. Components read them here and
 * pass them on.
 */
export const useWheelTables = create<WheelTables>()(() => BUILT_IN_TABLES)
const now = useWheelTables.getState

export function clampStake(level: number, { stakes } = now()): number {
  return Number.isInteger(level) ? clamp(level, 0, stakes.length - 1) : 0
}
export const stakeOf = (level: number, tables = now()): number => tables.stakes[clampStake(level, tables)]!
export const spinGemCost = (level: number, tables = now()): number => stakeOf(level, tables) * tables.gemsPerStake
export const couponOfStake = (level: number, tables = now()): CouponTier => tables.coupons[clampStake(level, tables)]!
export const videoChestOf = (level: number, tables = now()): ChestId => tables.videoChests[clampStake(level, tables)]!
export const chestOfSocket = (chests: readonly ChestId[], level: number, tables = now()): ChestId => chests[clampStake(level, tables)]!

/** The colour of each stake, for the sky, the frames and the glow. */
const STAKE_TONES = ['silver-lit', 'gold-a', 'violet-a', 'legendary', 'ember-a'].map((name) => `var(--kv-wheel-${name})`)
export const stakeTone = (level: number, tables = now()): string => STAKE_TONES[clampStake(level, tables)] ?? STAKE_TONES.at(-1)!

export const socketAt = (at: number, { sockets } = now()): Socket | undefined => sockets.find((socket) => socket.at === at)

export function socketPrize({ base }: Socket, level: number, tables = now()): Reward {
  const stake = stakeOf(level, tables)
  if (base.kind === 'coin') return { kind: 'coin', amount: base.amount * stake }
  if (base.kind === 'gem') return { kind: 'gem', amount: base.amount * stake * tables.gemsPerStake }
  if (base.kind === 'box') return { kind: 'box', ref: chestOfSocket(base.chests, level, tables), amount: stake }
  return base.kind === 'promo' ? { kind: 'promo', ref: couponOfStake(level, tables).code } : { kind: 'other' }
}

const isDrawnHere = ({ kind }: { kind: string }) => kind !== 'promo' && kind !== 'other'

/** The prizes that this phone can draw without an account. Discount codes come only from the server, which accepts no others. */
export function localTables({ sockets, chests, ...tables } = now()): WheelTables {
  const getDrawnChest = (id: ChestId) => ({ ...chests[id], rows: chests[id].rows.filter(({ prize }) => isDrawnHere(prize)) })
  return {
    ...tables,
    sockets: sockets.filter(({ base }) => isDrawnHere(base)),
    chests: { [bronze]: getDrawnChest(bronze), [silver]: getDrawnChest(silver), [legendary]: getDrawnChest(legendary) },
  }
}

const weightOf = (rows: readonly { odds: number }[]) => rows.reduce((sum, { odds }) => sum + odds, 0)

/** Picks a row by weight. `roll`: a random number from 0 to 1. */
function drawRow<Row extends { odds: number }>(rows: readonly Row[], roll: number): Row {
  let left = roll * weightOf(rows)
  for (const row of rows) {
    left -= row.odds
    if (left < 0) return row
  }
  return rows.at(-1)!
}

export const rollSocket = (roll = Math.random(), { sockets } = now()): Socket => drawRow(sockets, roll)
export const socketOddsPercent = ({ odds }: Socket, { sockets } = now()): number => (100 * odds) / weightOf(sockets)

/** The tier of a coupon's code, even if the server has appended characters. */
export const couponTierOf = (code: string | undefined, { coupons } = now()): CouponTier | undefined =>
  coupons.find((tier) => code === tier.code || code?.startsWith(`${tier.code}-`))

export const chestOf = (id: string | undefined, { chests } = now()): ChestTable | undefined =>
  id && Object.hasOwn(chests, id) ? chests[id as ChestId] : undefined

export const isGiftPrize = (prize: ChestPrize): prize is Extract<ChestPrize, { kind: 'gift' }> => prize.kind === 'gift'

/** `forceItem`: draws only from the gifts. */
export function rollChestPrize(id: ChestId, { roll = Math.random(), forceItem = false } = {}, tables = now()): ChestPrize {
  const { rows } = tables.chests[id]
  return drawRow(forceItem ? rows.filter(({ prize }) => isGiftPrize(prize)) : rows, roll).prize
}

/** Multiplies a prize by the stake. Returns null for gifts, which can't be multiplied. */
export function scaleChestPrize(prize: ChestPrize, factor = 1, { gemsPerStake } = now()): Exclude<ChestPrize, { kind: 'gift' }> | null {
  if (isGiftPrize(prize)) return null
  if (prize.kind === 'coin') return { kind: 'coin', amount: prize.amount * factor }
  return prize.kind === 'gem' ? { kind: 'gem', amount: prize.amount * factor * gemsPerStake } : prize
}

const chestIdOf = (value: unknown): ChestId | undefined => CHEST_IDS.find((id) => id === value)
const chestIds = (value: unknown) => optionalList<string>(value, 'string').flatMap((id) => chestIdOf(id) ?? [])

function readSocket(value: unknown): Socket {
  const { at, paint, kind, amount, chests, odds } = fieldsOf(value)
  return {
    at: numberOf(at) ?? -1,
    paint: WHEEL_PAINTS.find((known) => known === paint) ?? 'violet',
    odds: numberOf(odds) ?? 0,
    base:
      kind === 'box'
        ? { kind, chests: chestIds(chests) }
        : kind === 'coin' || kind === 'gem'
          ? { kind, amount: numberOf(amount) ?? 0 }
          : { kind: kind === 'promo' ? kind : 'other' },
  }
}

/** Applies the server's wheel only if it is complete: every list has an entry for each stake, and no socket is missing. */
export function applyWheelTable(value: unknown): void {
  const table = fieldsOf(value)
  const sockets = optionalList<object>(table.sockets, 'object').map(readSocket)
  const stakes = optionalList<number>(table.stakes, 'number')
  const coupons = optionalList<number>(table.promos, 'number').map(couponTier)
  const videoChests = chestIds(table.video_chests)
  const isWhole =
    sockets.length === SOCKET_COUNT &&
    new Set(sockets.map(({ at }) => at)).size === SOCKET_COUNT &&
    sockets.every(({ at, base }) => at >= 0 && at < SOCKET_COUNT && (base.kind !== 'box' || base.chests.length >= stakes.length)) &&
    weightOf(sockets) > 0 &&
    stakes.length > 0 &&
    coupons.length >= stakes.length &&
    videoChests.length >= stakes.length
  const gemsPerStake = Math.max(1, numberOf(table.gem_per_stake) ?? 1)
  if (isWhole) useWheelTables.setState({ sockets, stakes, coupons, videoChests, gemsPerStake })
  // A wheel from a later version can't be drawn, but the server charges its prices.
  else if (stakes.length === now().stakes.length) useWheelTables.setState({ stakes, gemsPerStake })
}

export function parseChestPrize(value: unknown): ChestPrize {
  const { kind, tier, ref, amount } = fieldsOf(value)
  if (kind === 'gift') return { kind, tier: numberOf(tier) ?? 1 }
  if (kind === 'promo') return { kind, ref: textOf(ref) ?? '' }
  return kind === 'coin' || kind === 'gem' || kind === 'goldDays' ? { kind, amount: numberOf(amount) ?? 0 } : { kind: 'other' }
}

function readChest(id: ChestId, value: unknown): ChestTable | null {
  const { floor, promo, rows } = fieldsOf(value)
  const { code } = couponTier(numberOf(promo) ?? 0)
  const chest: ChestTable = {
    id,
    floor: { coins: numberOf(fieldsOf(floor).coins) ?? 0, gems: numberOf(fieldsOf(floor).gems) ?? 0 },
    rows: optionalList<Fields>(rows, 'object').map((row) => ({
      prize: parseChestPrize({ ...row, ref: code }),
      odds: numberOf(row.odds) ?? 0,
    })),
  }
  // A chest needs at least one gift, because after bad luck only gifts are drawn.
  return chest.rows.some(({ prize }) => isGiftPrize(prize)) ? chest : null
}

/** Applies the server's chests only if all are valid. */
export function applyChestTable(value: unknown): void {
  const given = fieldsOf(value)
  const chests = CHEST_IDS.flatMap((id) => readChest(id, given[id]) ?? [])
  if (chests.length === CHEST_IDS.length)
    useWheelTables.setState({ chests: Object.fromEntries(chests.map((chest) => [chest.id, chest])) as WheelTables['chests'] })
}
