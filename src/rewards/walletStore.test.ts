import { beforeEach, expect, test, vi } from 'vitest'
import { holdingsOf } from '../../dev/server/routes/session'
import { standInForTests } from '../../dev/server/standInForTests'
import type { User } from '../../dev/server/world'

/**
 * One server serves the whole file, so its list of calls grows from test to test. Only the user is
 * new each time.
 */
const server = standInForTests()
let user: User
beforeEach(() => {
  // The store is created when its module is first evaluated, so without this reset a later
  // `import` would return the store of the previous test.
  vi.resetModules()
  user = server.standIn.world.addUser()
})

/** Returns the store as after a start, signed in to the stand-in server. */
async function open(stored?: object, signedIn = true) {
  // Storage and session must be ready before the import below, because the store is created, and
  // starts following the end of Gold, while its module loads. For the same reason this file
  // doesn't import the store at the top.
  if (stored) localStorage.setItem('kv.wallet', JSON.stringify(stored))
  if (signedIn) await server.signIn(user)
  const { useWalletStore } = await import('./walletStore')
  return useWalletStore
}

// Two routes lead to a reset here. Version 1 runs through `migrate`, which blanks the counters and
// times and drops `credit`; with `goldUntil` null, Gold has no end and stays. Version 10 isn't
// blanked, so the past `goldUntil` reaches `roll`, which ends the membership, while `used` stays
// 4.
test('data stored by an early version keeps its valid part, and ended periods are reset', async () => {
  const past = Date.now() - 1000
  const state = { diamonds: 7, coins: 9, used: 4, extra: 2, gold: true, goldUntil: past, credit: 5, boostFrom: 3 }
  const wallet = await open({ state, version: 1 })
  expect(wallet.getState()).toMatchObject({ diamonds: 7, coins: 9, used: 0, extra: 0, gold: true, goldUntil: null, boostFrom: null })
  expect(wallet.getState()).not.toHaveProperty('credit')

  vi.resetModules()
  const current = await open({ state: { ...state, boostFrom: null }, version: 10 })
  expect(current.getState()).toMatchObject({ used: 4, gold: false, goldUntil: null })
})

// A `window_minutes` of 0 counts as one minute. The reset time lies 3.5 minutes back, so three
// windows would still end in the past and four are needed: the new end is half a minute ahead.
test('a quota with ended windows advances by whole windows', async () => {
  const resets_at = Date.now() - 3.5 * 60_000
  const quota = { limit: 10, used: 8, extra: 3, remaining: 5, resets_at, window_minutes: 0, unlimited: false }
  const wallet = await open({ state: { quota, used: 8 }, version: 10 })
  expect(wallet.getState()).toMatchObject({ used: 0, quota: { used: 0, extra: 0, remaining: 10, resets_at: resets_at + 4 * 60_000 } })
})

/**
 * The phone shows 100 gems, but the server gives a new user 135. A pack costs 90, so the phone
 * shows 10 at first and, after the response, the server's 135 - 90 = 45, or 135 if it refused.
 */
const pack = { diamonds: 100, coins: 0 }
test.each([
  ['granted', {}, { diamonds: 45, extra: 10, grantSeq: 1 }],
  ['refused for lack of gems', { status: 422, body: { error: 'insufficient' } }, { diamonds: 135, extra: 0, grantSeq: 0 }],
  ['granted, although the response is lost', { drop: 'after' as const }, { diamonds: 45, extra: 10, grantSeq: 1 }],
  ['lost on the way to the server and sent again', { drop: 'before' as const }, { diamonds: 45, extra: 10, grantSeq: 1 }],
  ['blocked by the web page of a network filter and sent again', { status: 403, body: '<html>' }, { diamonds: 45, extra: 10, grantSeq: 1 }],
])('a pack of cards whose purchase is %s', async (_, error, outcome) => {
  const wallet = await open({ state: pack, version: 10 })
  // The first row has no error, so nothing is set up and the request runs normally.
  if (Object.keys(error).length) server.standIn.trouble({ on: 'POST /around/extra', ...error })
  expect(wallet.getState().buyPack()).toBe(true)
  expect(wallet.getState()).toMatchObject({ diamonds: 10, extra: 10 })
  await vi.waitFor(() => expect(wallet.getState()).toMatchObject(outcome))
  // The server must have charged exactly once. A repeated request that was booked twice would
  // leave less than 45 here.
  expect(holdingsOf(user).diamonds).toBe(outcome.diamonds)
})

test('cards spent while a purchase is under way stay spent', async () => {
  const wallet = await open({ state: { ...pack, used: 10 }, version: 10 })
  // Holding the request makes sure that the card is spent before the purchase is answered.
  const letGo = server.standIn.hold('POST /around/extra')
  wallet.getState().buyPack()
  wallet.getState().spendCard()
  letGo()
  await vi.waitFor(() => expect(wallet.getState()).toMatchObject({ grantSeq: 1, used: 1 }))
  server.standIn.trouble({ on: 'POST /around/extra', status: 409 })
  // After the first pack 45 gems are left, too few for a second one at 90.
  wallet.setState({ diamonds: 100 })
  wallet.getState().buyPack()
  await vi.waitFor(() => expect(wallet.getState()).toMatchObject({ extra: 10, used: 1 }))
})

test('a second tap on a pack of cards buys another one only if the first is used up', async () => {
  holdingsOf(user).diamonds = 300
  const wallet = await open({ state: { diamonds: 300, coins: 0 }, version: 10 })
  const letGo = server.standIn.hold('POST /around/extra')
  // Both taps happen while the first request is held. Only one price is taken: 300 - 90 = 210.
  wallet.getState().buyPack()
  wallet.getState().buyPack()
  expect(wallet.getState()).toMatchObject({ diamonds: 210, extra: 10 })
  // With 20 cards used, the pack counts as used up, so the third tap pays again: 300 - 2 × 90 =
  // 120.
  wallet.setState({ used: 20 })
  wallet.getState().buyPack()
  letGo()
  await vi.waitFor(() => expect(holdingsOf(user).diamonds).toBe(120))
  await vi.waitFor(() => expect(wallet.getState()).toMatchObject({ diamonds: 120, extra: 20, grantSeq: 2 }))
})

test('the next window of cards brings new videos, also if its quota arrives before the phone notices', async () => {
  const quota = { limit: 10, used: 0, extra: 0, remaining: 10, window_minutes: 30, unlimited: false }
  const wallet = await open({ state: {}, version: 10 })
  // Set after the start, because loading a stored quota that has ended would call `roll` and begin
  // the new window before `hydrateQuota` gets the chance.
  wallet.setState({ videos: 6, quota: { ...quota, resets_at: Date.now() - 1 } })
  wallet.getState().hydrateQuota({ ...quota, resets_at: Date.now() + 60_000 })
  expect(wallet.getState().videos).toBe(0)
})

test('without an access token, nothing is sent and nothing undone', async () => {
  const wallet = await open({ state: pack, version: 10 }, false)
  const sent = () => server.standIn.calls.filter(({ path }) => path === '/around/extra').length
  // Compared with a count taken before, since earlier tests have sent the same request to the
  // shared server.
  const before = sent()
  wallet.getState().buyPack()
  // That nothing is sent can't be awaited, so the test gives a request some time to appear.
  await new Promise((resolve) => setTimeout(resolve, 30))
  expect(wallet.getState()).toMatchObject({ diamonds: 10, extra: 10 })
  expect(sent()).toBe(before)
})

test('if the server refuses a face, it is removed, and the previous one can be put on again', async () => {
  const wallet = await open({ state: { coins: 1000, avatars: ['av-24'] }, version: 10 })
  server.standIn.trouble({ on: 'POST /games/cosmetics', status: 409, delayMs: 20 })
  const putOnPrevious = vi.fn()
  expect(wallet.getState().buyAvatar('av-27', 900, 'coin', putOnPrevious)).toBe(true)
  expect(wallet.getState()).toMatchObject({ coins: 100, avatars: ['av-24', 'av-27'] })
  // The coins return to the server's number, not to the 1000 from storage, which the server never
  // knew.
  await vi.waitFor(() => expect(wallet.getState()).toMatchObject({ coins: holdingsOf(user).coins, avatars: ['av-24'] }))
  expect(putOnPrevious).toHaveBeenCalledOnce()
})

test('without an account, coins pay for dice on this phone, once', async () => {
  const wallet = await open({ state: { coins: 100 }, version: 10 }, false)
  const { buyDice } = wallet.getState()
  // The calls run in order. The first leaves 40 coins, the second fails although 10 would be
  // affordable, because `ruby` is already owned, and the third because 60 is more than 40.
  expect([buyDice('ruby', 60), buyDice('ruby', 10), buyDice('pearl', 60)]).toEqual([true, false, false])
  expect(wallet.getState()).toMatchObject({ coins: 40, dice: ['ivory', 'ruby'] })
})

test('spending coins, exchanging gems and adding gold days', async () => {
  const wallet = await open({ state: { diamonds: 3, coins: 5 }, version: 10 })
  const { exchange, spendCoins, extendGold } = wallet.getState()
  // Zero and more than the balance are refused without any change. Only the last call counts: 3
  // gems become 30 coins, which makes 35 with the 5 from before.
  expect([exchange(0), exchange(4), spendCoins(6), exchange(3)]).toEqual([false, false, false, true])
  expect(wallet.getState()).toMatchObject({ diamonds: 0, coins: 35 })
  extendGold(0)
  expect(wallet.getState().gold).toBe(false)
  // Taken before `extendGold`, so the measured time can be slightly more than two days but not
  // less.
  const now = Date.now()
  extendGold(2)
  const days = (wallet.getState().goldUntil! - now) / 86_400_000
  expect(days).toBeGreaterThanOrEqual(2)
  expect(Math.round(days)).toBe(2)
})

test('gold membership ends while the app is open', async () => {
  const wallet = await open({ state: {}, version: 10 })
  // The test doesn't call `roll` itself. The store has to set its own timer when `goldUntil`
  // changes.
  wallet.getState().setGoldUntil(Date.now() + 50)
  expect(wallet.getState().gold).toBe(true)
  await vi.waitFor(() => expect(wallet.getState()).toMatchObject({ gold: false, goldUntil: null }))
})
