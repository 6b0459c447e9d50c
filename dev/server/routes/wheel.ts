/*
 * Runs a daily prize wheel: it charges a spin, draws a socket, pays the prize and, after a coin
 * win, offers a chest as an upgrade. State sits in the world's data as one record per user, with
 * counters for the current server day, and one list of winners shared by all users. The charge
 * comes first in a spin, because a refusal there throws before anything is drawn or paid. Chests
 * from spins and from upgrades take the same path, and so share one count of chests without a
 * gift.
 */
import { serverDayStart, serverIsoDay } from '#/core/clock/serverDay'
import { pickGiftOfTier } from '#/rewards/wheel/pickGiftOfTier'
import {
  type ChestId,
  chestOfSocket,
  couponOfStake,
  isGiftPrize,
  rollChestPrize,
  rollSocket,
  scaleChestPrize,
  socketPrize,
  spinGemCost,
  stakeOf,
  BUILT_IN_TABLES as TABLES,
  videoChestOf,
} from '#/rewards/wheel/wheelTables'
import { type Call, Failure, type Here, invalidField, route } from '../route'
import type { User, World } from '../world'
import { addCount } from './badges'
import { isGold } from './cards'
import { giveGift } from './gifts'
import { holdingsOf } from './session'
import { payRewards } from './wallet'

const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE
const SPINS_A_DAY = 60
const VIDEOS_A_DAY = 2
const UPGRADES_A_DAY = 3
const UPGRADE_WITHIN = 10 * MINUTE
/** After this many chests without a gift, the next one has a gift. */
const MAX_DRY = 6

interface Spin {
  id: string
  at: number
  level: number
  socket: number
  kind: 'free' | 'video' | 'gem'
  payout: object
  coupon: object | null
  opening: object | null
  upgraded?: boolean
}

interface Wheel {
  day: string
  free: number
  videos: number
  spins: number
  upgrades: number
  /**
   * Chests in a row without a gift. It carries over from day to day, unlike the counters above.
   */
  dry: number
  /** Newest first. */
  history: Spin[]
  coupons: { code: string; at: number; expiresAt: number; usedAt: number | null }[]
}

/** A user's wheel today. */
export function wheelOf(world: World, { id }: User): Wheel {
  const all = world.dataOf('wheels', () => new Map<number, Wheel>())
  // Holds just the fields that start again each day. Assigning it to an older record keeps that
  // record's dry count, history and coupons.
  const today = { day: serverIsoDay(Date.now()), free: 0, videos: 0, spins: 0, upgrades: 0 }
  const wheel = all.get(id) ?? { ...today, dry: 0, history: [], coupons: [] }
  if (wheel.day !== today.day) Object.assign(wheel, today)
  all.set(id, wheel)
  return wheel
}

interface Win {
  name: string
  socket: number
  level: number
  at: number
}
/** Recent winners, the newest first. */
const winsIn = (world: World) => world.dataOf('wheelWins', () => [] as Win[])

export function noteWin(world: World, { name, username }: User, socket: number, level: number, at = Date.now()): void {
  const wins = winsIn(world)
  wins.unshift({ name: name || username, socket, level, at })
  // The minimum matters for short lists: setting the length to 20 outright would pad them with
  // empty entries.
  wins.length = Math.min(wins.length, 20)
}

function takeCoupon(here: Here, user: User, code: string) {
  const at = Date.now()
  // The id is written in base 36: 1295 gives the ending "-ZZ".
  const coupon = { code: `${code}-${here.world.nextId().toString(36).toUpperCase()}`, at, expiresAt: at + 7 * DAY, usedAt: null }
  wheelOf(here.world, user).coupons.unshift(coupon)
  return coupon
}

const couponKind = (code: string) => code.split('-')[0]

/**
 * Pays the chest's fixed floor and one drawn prize. The floor is multiplied by the stake: 50 coins
 * at a stake of 3 pay 150.
 */
function openChest(here: Here, user: User, id: ChestId, by: number) {
  const wheel = wheelOf(here.world, user)
  const pitied = wheel.dry >= MAX_DRY
  const { floor } = TABLES.chests[id]
  const drawn = rollChestPrize(id, { forceItem: pitied }, TABLES)
  // Where scaling returns nothing, the prize is given as drawn.
  const prize = scaleChestPrize(drawn, by, TABLES) ?? drawn
  const paid = { coins: floor.coins * by, gems: floor.gems * by }
  // A gift prize is left out of this payment because giveGift hands it over below.
  payRewards(here.world, user, 'wheel', [
    { kind: 'coin', amount: paid.coins },
    { kind: 'gem', amount: paid.gems },
    ...(isGiftPrize(prize) ? [] : [prize]),
  ])
  const giftId = isGiftPrize(prize) ? pickGiftOfTier(prize.tier) : undefined
  if (giftId) giveGift(here, null, user, giftId, null, Date.now(), true)
  const coupon = prize.kind === 'promo' ? takeCoupon(here, user, prize.ref) : null
  // Depends on the gift actually picked, not on the drawn prize: if none was found for the tier,
  // the count goes on rising.
  wheel.dry = giftId ? 0 : wheel.dry + 1
  // Some servers send only the coupon's kind, and its code in the list of coupons.
  const told = coupon ? { kind: 'promo', ref: here.world.chooseForm(coupon.code, couponKind(coupon.code)) } : prize
  return { id, floor: paid, prize: told, giftId, pitied }
}

function balances(user: User) {
  const { coins, diamonds, gold_until } = holdingsOf(user)
  return { coins, diamonds, gold_until }
}

function wheelTable() {
  const { sockets, stakes, gemsPerStake, coupons, videoChests, chests } = TABLES
  return {
    sockets: sockets.map(({ base, ...socket }) => ({ ...socket, ...base })),
    stakes,
    gem_per_stake: gemsPerStake,
    promos: coupons.map(({ off }) => off),
    video_chests: videoChests,
    chests: Object.fromEntries(
      Object.values(chests).map(({ id, floor, rows }) => {
        // The first coupon row of a chest decides which discount is shown for the whole chest.
        const code = rows.flatMap(({ prize }) => (prize.kind === 'promo' ? prize.ref : []))[0]
        const promo = coupons.find((tier) => tier.code === code)?.off
        return [id, { floor, promo, rows: rows.map(({ prize, odds }) => ({ ...prize, odds })) }]
      }),
    ),
  }
}

/**
 * The time limit is exclusive: a spin exactly 600,000 ms old can no longer be upgraded.
 */
const isUpgradable = ({ payout, upgraded, at }: Spin) =>
  (payout as { kind?: string }).kind === 'coin' && !upgraded && Date.now() - at < UPGRADE_WITHIN

/** Charges for a spin, and returns how it was paid. */
function chargeSpin({ world, user, body }: Call<{ level: number; source: string }>): Spin['kind'] {
  const wheel = wheelOf(world, user)
  const { level } = body
  if (!Number.isInteger(level) || level < 0 || level >= TABLES.stakes.length) throw invalidField('level', 'unknown')
  // Checked here, but counted by the spin route after the payout, for free, video and gem spins
  // alike.
  if (wheel.spins >= SPINS_A_DAY) throw new Failure(409, 'wheel_daily_cap')
  if (body.source === 'video') {
    if (level > 0) throw new Failure(409, 'wheel_video_rung')
    if (wheel.videos >= VIDEOS_A_DAY) throw new Failure(409, 'wheel_video_cap')
    wheel.videos++
    return 'video'
  }
  // A request at level 0 that isn't a video spin uses up the free spins first, whatever source it
  // names: two for gold users, one for others. After that it costs gems.
  if (level === 0 && wheel.free < (isGold(user) ? 2 : 1)) {
    wheel.free++
    return 'free'
  }
  const { diamonds } = holdingsOf(user)
  const price = spinGemCost(level, TABLES)
  if (diamonds < price) throw new Failure(409, 'wheel_short', { short: price - diamonds })
  // Paid at once, so that the wallet's history lists the price and the win separately.
  payRewards(world, user, 'wheel', [{ kind: 'gem', amount: -price }])
  return 'gem'
}

export const wheel = [
  route('GET /wheel', ({ world, user }) => {
    const { free, videos, upgrades, day, history, coupons } = wheelOf(world, user)
    return {
      table: wheelTable(),
      day,
      free_used: free,
      video_used: videos,
      resets_at: serverDayStart(Date.now()) + DAY,
      upgrades_left: UPGRADES_A_DAY - upgrades,
      upgradable: history[0] && isUpgradable(history[0]) ? history[0].id : null,
      history: history.slice(0, 12),
      coupons,
      wallet: balances(user),
    }
  }),
  /** `wheel.next` in the world's bag sets where the next spins stop. */
  route('POST /wheel/spin', { level: 'number', source: 'text', client_seed: 'text' }, (call) => {
    const { world, user, body } = call
    const kind = chargeSpin(call)
    const wheel = wheelOf(world, user)
    const { level } = body
    // Each spin takes one entry off the list. An empty list, or a number that no socket has, leads
    // to a random roll.
    const wanted = world.dataOf('wheel.next', () => [] as number[]).shift()
    const socket = TABLES.sockets.find(({ at }) => at === wanted) ?? rollSocket(undefined, TABLES)
    const payout = socketPrize(socket, level, TABLES)
    payRewards(world, user, 'wheel', [payout])
    const opening =
      socket.base.kind === 'box' ? openChest(call, user, chestOfSocket(socket.base.chests, level, TABLES), stakeOf(level, TABLES)) : null
    const coupon = payout.kind === 'promo' ? takeCoupon(call, user, couponOfStake(level, TABLES).code) : null
    // The same payout object goes into the history and the response, so both carry the issued
    // code.
    if (coupon) payout.ref = coupon.code
    const spin: Spin = { id: String(world.nextId()), at: Date.now(), level, socket: socket.at, kind, payout, coupon, opening }
    wheel.spins++
    wheel.history.unshift(spin)
    wheel.history.length = Math.min(wheel.history.length, 40)
    noteWin(world, user, socket.at, level)
    addCount(world, user, 'wheel.spin')
    if (socket.odds === Math.min(...TABLES.sockets.map(({ odds }) => odds))) addCount(world, user, 'wheel.jackpot')
    const { id, at } = spin
    return {
      spin: { id, at, level, socket: socket.at, kind },
      payout,
      coupon,
      opening,
      upgradable: isUpgradable(spin) ? id : null,
      wallet: balances(user),
    }
  }),
  route('POST /wheel/spins/:id/upgrade', (call) => {
    const { world, user, params } = call
    const wheel = wheelOf(world, user)
    // Searches just the caller's own history, which keeps 40 spins, so another user's spin gives
    // 404.
    const spin = wheel.history.find(({ id }) => id === params.id)
    if (!spin) throw new Failure(404, 'not_found')
    if (spin.upgraded) throw new Failure(409, 'wheel_upgraded')
    if ((spin.payout as { kind?: string }).kind !== 'coin') throw new Failure(409, 'wheel_not_upgradable')
    // The other two reasons were ruled out above with their own codes, so a spin that fails here
    // is too old.
    if (!isUpgradable(spin)) throw new Failure(409, 'wheel_upgrade_late')
    if (wheel.upgrades >= UPGRADES_A_DAY) throw new Failure(409, 'wheel_upgrade_cap')
    // Counted and marked before the chest opens. The spin's coins stay with the user, and the
    // chest comes on top.
    wheel.upgrades++
    spin.upgraded = true
    const opening = openChest(call, user, videoChestOf(spin.level, TABLES), stakeOf(spin.level, TABLES))
    return { opening, wallet: balances(user) }
  }),
  route('GET /wheel/winners', ({ world }) => ({
    data: winsIn(world).map(({ at, ...win }) => ({ ...win, ago: Math.floor((Date.now() - at) / MINUTE) })),
  })),
]
