import { beforeEach, expect, test, vi } from 'vitest'
import { DAY, MINUTE } from '#/lib/time'
import { holdingsOf } from '../../../dev/server/routes/session'
import { wheelOf } from '../../../dev/server/routes/wheel'
import { standInForTests } from '../../../dev/server/standInForTests'
import type { User } from '../../../dev/server/world'
import { tickTimes, turnTo } from './turn'

const server = standInForTests()
let user: User
beforeEach(() => {
  user = server.standIn.world.addUser({ me: { coins: 1000, diamonds: 100 } })
})

/** Starts the app anew. Stored data persists. */
async function start({ guest = false } = {}) {
  vi.resetModules()
  if (!guest) await server.signIn(user)
  const spins = await import('./wheelSpins')
  const { useWheelStore } = await import('./wheelStore')
  const { useWalletStore, syncWallet } = await import('../walletStore')
  if (!guest) {
    await syncWallet()
    await spins.syncWheel()
  }
  return {
    ...spins,
    ...(await import('./chests')),
    ...(await import('./coupons')),
    ...(await import('./spinCoupon')),
    ...(await import('./wheelTables')),
    wheel: useWheelStore,
    wallet: useWalletStore,
    syncWallet,
  }
}
/** Sets where the next spins stop. */
const stopAt = (...sockets: number[]) => server.standIn.world.dataOf('wheel.next', () => [] as number[]).splice(0, 9, ...sockets)
const serverBalances = () => ({ coins: holdingsOf(user).coins, diamonds: holdingsOf(user).diamonds })

test('a spin whose response was lost is drawn and paid once', async () => {
  const { spinWheel, applySpinResult, wheel, wallet } = await start()
  stopAt(4, 5)
  server.standIn.trouble({ on: 'POST /wheel/spin', drop: 'after' })
  const spin = await spinWheel(1)
  expect(spin).toMatchObject({ ok: true, result: { paid: { kind: 'coin', amount: 450 } } })
  expect(serverBalances()).toEqual({ coins: 1450, diamonds: 85 })
  expect(wallet.getState()).toMatchObject(serverBalances())
  applySpinResult()
  expect(wheel.getState()).toMatchObject({ pending: null, history: [{ socket: 4, level: 1 }] })
})

test('if the app closes while the wheel is spinning, the prize shows after the next start', async () => {
  const { spinWheel } = await start()
  stopAt(3)
  await spinWheel(0)
  const next = await start()
  expect(next.applySpinResult()).toMatchObject({ level: 0, socket: 3, paid: { kind: 'box', ref: 'wheel.bronze' } })
  expect(next.useChestStore.getState().last).toMatchObject({ id: 'wheel.bronze' })
  expect(next.applySpinResult()).toBeNull()
})

test('if the app closes during the request of a spin, the prize shows after the next start', async () => {
  const { spinWheel } = await start()
  stopAt(4)
  server.standIn.hold('POST /wheel/spin')
  void spinWheel(1)
  await vi.waitFor(() => expect(serverBalances().diamonds).toBe(85))
  const next = await start()
  expect(next.wheel.getState().open).toBeNull()
  expect(next.applySpinResult()).toMatchObject({ level: 1, socket: 4, paid: { kind: 'coin', amount: 450 } })
})

test('a slow list from before a spin removes neither the spin nor its coupon', async () => {
  const { spinWheel, applySpinResult, syncWheel, wheel, useCouponStore, BUILT_IN_TABLES } = await start()
  stopAt(BUILT_IN_TABLES.sockets.find(({ base }) => base.kind === 'promo')!.at)
  const letGo = server.standIn.hold('GET /wheel')
  const reading = syncWheel()
  await letGo.reached
  await spinWheel(1)
  applySpinResult()
  letGo()
  await reading
  await vi.waitFor(() => expect(wheel.getState().history).toHaveLength(1))
  expect(useCouponStore.getState().list).toHaveLength(1)
})

test('a spin that is too expensive costs nothing and says how much is missing', async () => {
  const { spinWheel, wheel, wallet } = await start()
  holdingsOf(user).diamonds = 90
  expect(await spinWheel(4)).toEqual({ ok: false, why: 'short', short: 210 })
  expect(serverBalances()).toEqual({ coins: 1000, diamonds: 90 })
  // The missing amount refers to this balance.
  expect(wallet.getState().diamonds).toBe(90)
  expect(wheel.getState()).toMatchObject({ pending: null, history: [] })
})

test.each([false, true])('a chest’s coupon is found, not an older one (with the server’s other response format: %s)', async (isOdd) => {
  const { spinWheel, applySpinResult, useCouponStore, couponOfPrize, syncWheel } = await start()
  server.standIn.world.isOdd = isOdd
  useCouponStore.getState().add('GOLD20-OLD')
  useCouponStore.setState(({ list }) => ({ list: list.map((coupon) => ({ ...coupon, at: 1 })) }))
  stopAt(3)
  // Makes the bronze chest contain a coupon.
  vi.spyOn(Math, 'random').mockReturnValue(0.6)
  const spin = await spinWheel(0)
  vi.restoreAllMocks()
  const landed = applySpinResult()
  await syncWheel()
  const { prize } = spin.ok ? spin.result.opening! : { prize: null }
  const coupon = couponOfPrize(prize?.kind === 'promo' ? prize.ref : '', useCouponStore.getState().list, landed?.at)
  expect(coupon?.code).toBe(wheelOf(server.standIn.world, user).coupons[0]?.code)
  // The server's clock may advance between the coupon and its spin.
  expect(couponOfPrize('GOLD20', [{ ...coupon!, code: 'GOLD20-NEW', at: 9999 }], 10_000)?.code).toBe('GOLD20-NEW')
  server.standIn.world.isOdd = false
})

test('a spin without a response is repeated before any other, and shows once the server reports it', async () => {
  const { spinWheel, syncWheel, wheel } = await start()
  stopAt(1)
  server.standIn.trouble({ on: 'POST /wheel/spin', drop: 'after', times: 3 })
  server.standIn.trouble({ on: 'GET /wheel', status: 503, times: 9 })
  expect(await spinWheel(2)).toEqual({ ok: false, why: 'unsure' })
  expect(serverBalances().diamonds).toBe(55)
  server.standIn.endTroubles()
  expect(await spinWheel(1)).toMatchObject({ ok: true, result: { level: 2, socket: 1 } })
  expect(serverBalances().diamonds).toBe(55)

  wheel.setState({ pending: null })
  stopAt(7)
  server.standIn.trouble({ on: 'POST /wheel/spin', drop: 'after', times: 3 })
  await spinWheel(1)
  await syncWheel()
  await vi.waitFor(() => expect(wheel.getState().pending).toMatchObject({ socket: 7, level: 1, result: { paid: { kind: 'coin' } } }))
  expect(serverBalances().diamonds).toBe(40)
})

test('a spin without a response is found even if another phone has spun since', async () => {
  const { spinWheel, syncWheel, wheel } = await start()
  await spinWheel(0)
  wheel.setState({ pending: null })
  stopAt(1, 7)
  server.standIn.trouble({ on: 'POST /wheel/spin', drop: 'after', times: 3 })
  server.standIn.trouble({ on: 'GET /wheel', status: 503, times: 1 })
  await spinWheel(1)
  const { apiRequest } = await import('#/core/net/request/apiClient')
  await apiRequest('/wheel/spin', { method: 'POST', json: { level: 2, source: 'wallet', client_seed: 'a1' }, fireAndForget: true })
  await syncWheel()
  await vi.waitFor(() => expect(wheel.getState()).toMatchObject({ open: null, pending: { level: 1, socket: 1 } }))
  expect(wheel.getState().history).toHaveLength(3)
})

test('a spin that never reached the server isn’t made without another tap, and is given up after a while', async () => {
  const { spinWheel, syncWheel } = await start()
  server.standIn.trouble({ on: 'POST /wheel/spin', drop: 'before', times: 3 })
  expect(await spinWheel(1)).toEqual({ ok: false, why: 'unsure' })
  await syncWheel.runAgain()
  expect(wheelOf(server.standIn.world, user).spins).toBe(0)
  const next = await start()
  expect(next.wheel.getState().open).toMatchObject({ status: 'unsure' })
  next.wheel.setState(({ open }) => ({ open: open && { ...open, at: open.at - 2 * MINUTE } }))
  await vi.waitFor(() => expect(next.wheel.getState().open).toBeNull())
  expect(serverBalances().diamonds).toBe(100)
})

test('an earlier prize isn’t shown again in place of a spin that never reached the server', async () => {
  const { spinWheel, syncWheel, wheel } = await start()
  await spinWheel(1)
  wheel.setState({ pending: null })
  server.standIn.trouble({ on: 'POST /wheel/spin', drop: 'before', times: 3 })
  await spinWheel(1)
  await syncWheel.runAgain()
  expect(wheel.getState()).toMatchObject({ pending: null, open: { status: 'unsure' } })
})

test('another phone’s spin isn’t taken for the one that never reached the server', async () => {
  const { spinWheel, syncWheel, wheel } = await start()
  const { apiRequest } = await import('#/core/net/request/apiClient')
  await apiRequest('/wheel/spin', { method: 'POST', json: { level: 0, source: 'wallet', client_seed: 'a1' }, fireAndForget: true })
  wheel.setState({ earned: true })
  server.standIn.trouble({ on: 'POST /wheel/spin', drop: 'before', times: 3 })
  expect(await spinWheel(0, 'video')).toEqual({ ok: false, why: 'unsure' })
  await syncWheel.runAgain()
  expect(wheel.getState()).toMatchObject({ earned: true, pending: null, open: { source: 'video' } })
})

test('a spin that is paid without a response is missing from the shown gems', async () => {
  const { spinWheel, wallet } = await start()
  server.standIn.trouble({ on: 'POST /wheel/spin', drop: 'after', times: 3 })
  expect(await spinWheel(1)).toEqual({ ok: false, why: 'unsure' })
  await vi.waitFor(() => expect(wallet.getState()).toMatchObject(serverBalances()))
})

test('if the response about a chest was lost, the balances include it at once, and the chest shows later', async () => {
  const { spinWheel, applySpinResult, upgradeSpin, findChest, useChestStore, wallet } = await start()
  stopAt(1)
  const spin = await spinWheel(0)
  if (!spin.ok) throw new Error(spin.why)
  applySpinResult()
  server.standIn.trouble({ on: 'POST /wheel/spins/:id/upgrade', drop: 'after', times: 3 })
  expect(await upgradeSpin(spin.result.id)).toEqual({ ok: false, why: 'offline' })
  expect(serverBalances()).not.toMatchObject({ coins: wallet.getState().coins })
  await vi.waitFor(() => expect(wallet.getState()).toMatchObject(serverBalances()))
  await findChest(spin.result.id)
  expect(useChestStore.getState()).toMatchObject({ opened: 1, last: { id: 'wheel.bronze' } })
})

test('if another phone has already made the free spin, this one costs nothing, and the free spin is no longer offered', async () => {
  const { spinWheel, wheel } = await start()
  wheelOf(server.standIn.world, user).free = 1
  const before = serverBalances()
  expect(await spinWheel(0)).toEqual({ ok: false, why: 'spent' })
  expect(serverBalances()).toEqual(before)
  expect(wheel.getState().freeUsed).toBe(1)
  expect(await spinWheel(0)).toMatchObject({ ok: true, result: { kind: 'gem' } })
})

test('if the server charges another price than the one on the button, nothing is paid', async () => {
  const { spinWheel, useWheelTables, BUILT_IN_TABLES } = await start({ guest: true })
  await server.signIn(user)
  stopAt(4)
  useWheelTables.setState({ gemsPerStake: BUILT_IN_TABLES.gemsPerStake / 3 })
  expect(await spinWheel(1)).toEqual({ ok: false, why: 'price' })
  expect(serverBalances().diamonds).toBe(100)
  expect(await spinWheel(1)).toMatchObject({ ok: true })
  expect(serverBalances().diamonds).toBe(85)
})

test('the prize of a socket that this version doesn’t know is in the balances, and isn’t paid for again', async () => {
  const { spinWheel, useWheelTables, BUILT_IN_TABLES, wheel, wallet } = await start()
  stopAt(4)
  useWheelTables.setState({ sockets: BUILT_IN_TABLES.sockets.filter(({ at }) => at !== 4) })
  expect(await spinWheel(1)).toEqual({ ok: false, why: 'made' })
  expect(wallet.getState()).toMatchObject({ coins: 1450, diamonds: 85 })
  expect(wheel.getState().open).toBeNull()
})

test('after Gold has ended on the server, its second free spin costs nothing and is no longer offered', async () => {
  user.me.gold_until = Date.now() + DAY
  const { spinWheel, wallet } = await start()
  wheelOf(server.standIn.world, user).free = 1
  user.me.gold_until = null
  const before = serverBalances()
  expect(await spinWheel(0)).toEqual({ ok: false, why: 'spent' })
  expect(serverBalances()).toEqual(before)
  expect(wallet.getState().gold).toBe(false)
})

test('a free spin without a response is repeated at the next tap, even if another free spin is left', async () => {
  user.me.gold_until = Date.now() + DAY
  const { spinWheel } = await start()
  server.standIn.trouble({ on: 'POST /wheel/spin', drop: 'after', times: 2 })
  const letGo = server.standIn.hold('POST /wheel/spin', { drop: 'after' })
  const lost = spinWheel(0)
  await letGo.reached
  server.standIn.trouble({ on: 'GET /wheel', status: 503, times: 99 })
  letGo()
  expect(await lost).toEqual({ ok: false, why: 'unsure' })
  server.standIn.endTroubles()
  expect(await spinWheel(0)).toMatchObject({ ok: true, result: { kind: 'free' } })
  expect(wheelOf(server.standIn.world, user)).toMatchObject({ spins: 1, free: 1 })
})

test('two phones that request the free spin at the same time get the same spin', async () => {
  const [one, other] = [await start(), await start()]
  const letGo = server.standIn.hold('GET /wheel')
  const late = other.spinWheel(0)
  await letGo.reached
  const first = await one.spinWheel(0)
  letGo()
  expect(first).toMatchObject({ ok: true, result: { kind: 'free' } })
  expect(await late).toMatchObject({ result: { id: first.ok && first.result.id } })
  expect(wheelOf(server.standIn.world, user).spins).toBe(1)
})

test('the spin earned by a video remains available until it was made', async () => {
  const { spinWheel, wheel } = await start()
  wheel.setState({ earned: true })
  server.standIn.trouble({ on: 'POST /wheel/spin', status: 503, times: 9 })
  expect(await spinWheel(0, 'video')).toMatchObject({ ok: false })
  expect(wheel.getState().earned).toBe(true)
  server.standIn.endTroubles()
  expect(await spinWheel(0, 'video')).toMatchObject({ ok: true })
  expect(wheel.getState().earned).toBe(false)
  expect(wheelOf(server.standIn.world, user).videos).toBe(1)
})

test('the coins of a spin can be turned into a chest once', async () => {
  const { spinWheel, upgradeSpin } = await start()
  stopAt(1)
  const spin = await spinWheel(0)
  const id = spin.ok ? spin.result.id : ''
  expect(await upgradeSpin(id)).toMatchObject({ ok: true, opening: { id: 'wheel.bronze' } })
  expect(await upgradeSpin(id)).toEqual({ ok: false, why: 'used' })
})

test('a daily limit ends the spin or the chest at once, even if the server answers with the status of a rate limit', async () => {
  const { spinWheel, upgradeSpin, wheel } = await start()
  server.standIn.trouble({ on: 'POST /wheel/spin', status: 429, body: { error: 'wheel_daily_cap' } })
  expect(await spinWheel(1)).toEqual({ ok: false, why: 'cap' })
  expect(wheel.getState().open).toBeNull()
  server.standIn.trouble({ on: 'POST /wheel/spins/:id/upgrade', status: 429, body: { error: 'wheel_upgrade_cap' } })
  expect(await upgradeSpin('7')).toEqual({ ok: false, why: 'cap' })
})

test('without a server, this device draws the prize and pays it when the wheel has stopped, also after a restart', async () => {
  const { spinWheel, wheel, wallet } = await start({ guest: true })
  vi.spyOn(Math, 'random').mockReturnValue(0.99)
  expect(await spinWheel(0)).toMatchObject({ ok: true, socket: { at: 7 } })
  vi.restoreAllMocks()
  expect(wallet.getState().coins).toBe(0)
  expect(await spinWheel(0)).toEqual({ ok: false, why: 'short', short: 6 })
  expect(wheel.getState().history).toHaveLength(1)
  const next = await start({ guest: true })
  const landed = next.applySpinResult()
  expect(landed).toMatchObject({ paid: { kind: 'coin', amount: 100 } })
  expect(next.wallet.getState().coins).toBe(100)
  expect(next.applySpinResult()).toBeNull()
  expect(await next.upgradeSpin(landed?.spinId ?? '')).toMatchObject({ ok: true, opening: { id: 'wheel.bronze' } })
})

test('without an account, only the first spin of the day is free', async () => {
  const { spinWheel, wallet } = await start({ guest: true })
  wallet.setState({ diamonds: 10 })
  await spinWheel(0)
  expect(wallet.getState().diamonds).toBe(10)
  await spinWheel(0)
  expect(wallet.getState().diamonds).toBe(4)
})

test('without an account, nobody wins a discount code that no server knows', async () => {
  const { openLocalChest, rollSocket, localTables, BUILT_IN_TABLES } = await start({ guest: true })
  const rolls = Array.from({ length: 50 }, (_, k) => k / 50)
  expect(rolls.map((roll) => rollSocket(roll, BUILT_IN_TABLES).base.kind)).toContain('promo')
  expect(rolls.map((roll) => rollSocket(roll, localTables()).base.kind)).not.toContain('promo')
  const random = vi.spyOn(Math, 'random')
  const opened = rolls.map((roll) => {
    random.mockReturnValue(roll)
    return openLocalChest('wheel.bronze')?.prize.kind
  })
  random.mockRestore()
  expect(new Set(opened)).toEqual(new Set(['gift', 'coin', 'gem']))
})

test('prizes of an unknown kind aren’t taken for coins', async () => {
  const { applyWheelTable, socketAt, socketPrize, toChestOpening, BUILT_IN_TABLES } = await start({ guest: true })
  const { sockets, stakes } = BUILT_IN_TABLES
  applyWheelTable({
    sockets: sockets.map(({ at }) => ({ at, kind: 'goldDays', amount: 3, odds: 1 })),
    stakes,
    promos: stakes,
    video_chests: stakes.map(() => 'wheel.bronze'),
  })
  expect(socketPrize(socketAt(1)!, 0)).toEqual({ kind: 'other' })
  expect(toChestOpening({ id: 'wheel.bronze', prize: { kind: 'frame', amount: 6 } })?.prize).toEqual({ kind: 'other' })
})

test('after six chests without a gift, the seventh contains one', async () => {
  const { openLocalChest, useChestStore } = await start({ guest: true })
  useChestStore.setState({ dry: 6 })
  vi.spyOn(Math, 'random').mockReturnValue(0.999)
  expect(openLocalChest('wheel.bronze', 5)).toMatchObject({ pitied: true, floor: { coins: 20 }, prize: { kind: 'gift', tier: 2 } })
  expect(openLocalChest('wheel.bronze', 5)).toMatchObject({ pitied: false, prize: { kind: 'gem', amount: 15 } })
  vi.restoreAllMocks()
  expect(useChestStore.getState()).toMatchObject({ dry: 1, opened: 2 })
})

test('an incomplete table is ignored', async () => {
  const { applyWheelTable, useWheelTables, BUILT_IN_TABLES } = await start({ guest: true })
  const socket = (at: number) => ({ at, kind: 'coin', amount: 1, odds: 1, paint: 'blue' })
  const whole = { sockets: [0, 1, 2, 3, 4, 5, 6, 7].map(socket), stakes: [9], promos: [10], video_chests: ['wheel.bronze'] }
  for (const odd of [
    { sockets: whole.sockets.slice(1) },
    { stakes: [] },
    { stakes: [1, 2] },
    { sockets: whole.sockets.map(() => socket(0)) },
  ])
    applyWheelTable({ ...whole, ...odd })
  expect(useWheelTables.getState()).toEqual(BUILT_IN_TABLES)
  applyWheelTable(whole)
  expect(useWheelTables.getState()).toMatchObject({ stakes: [9], gemsPerStake: 1, coupons: [{ off: 10 }] })
})

test('the disc stops with the right socket at the needle after full rotations, and the ticks slow down', () => {
  expect(turnTo(90, 2, 5)).toBe(90 + 1800 + 180)
  expect(turnTo(720, 0, 3)).toBe(720 + 1080)
  const times = tickTimes(0, 1800, 4200)
  const gaps = times.slice(1).map((time, k) => time - times[k]!)
  expect(Math.min(...gaps)).toBeGreaterThanOrEqual(55)
  expect(times.at(-1)).toBe(4200)
})

test('a prize that this device drew for a guest isn’t given to the account into which they sign in', async () => {
  const { spinWheel } = await start({ guest: true })
  expect(await spinWheel(0)).toMatchObject({ ok: true })
  await server.signIn(user)
  const { applySpinResult } = await import('./wheelSpins')
  expect(applySpinResult()).toBeNull()
})
