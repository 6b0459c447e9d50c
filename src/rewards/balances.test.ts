import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { getLocale } from '#/core/i18n/locale'
import { translate } from '#/core/i18n/translate'
import { apiRequest } from '#/core/net/request/apiClient'
import { sendQueuedWrites } from '#/core/net/writing/writeQueue'
import { currentAlert } from '#/ui/kit/notices/alertStore'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { giveGift } from '../../dev/server/routes/gifts'
import { holdingsOf } from '../../dev/server/routes/session'
import { standInForTests } from '../../dev/server/standInForTests'
import type { User } from '../../dev/server/world'
import { sendGift } from './gifts/giftCalls'
import { useProgressStore } from './level/progressStore'
import { sendPurchases } from './purchases'
import { refreshHoldings } from './refreshHoldings'
import { canPay, checkBalance, useStoreSheet } from './wallet/storeSheet'
import { exchangeGems } from './wallet/walletCalls'
import { applyWalletDelta, applyWalletSnapshot, syncWallet, useWalletStore } from './walletStore'

const server = standInForTests()
let me: User
beforeEach(async () => {
  useStoreSheet.getState().hide()
  me = await server.signIn({ me: { coins: 5000, diamonds: 5000, xp: 100 } })
  await syncWallet()
})

const shown = () => [useWalletStore.getState().coins, useWalletStore.getState().diamonds]
const serverBalances = () => [holdingsOf(me).coins, holdingsOf(me).diamonds]
/** The user has it at once, and the purchase is sent afterwards. */
const buyFace = () => useWalletStore.getState().buyAvatar('av-27', 900, 'coin')
const walletReads = () => server.standIn.calls.filter(({ method, path }) => method === 'GET' && path === '/me/wallet').length

test('balances requested before an exchange don’t undo it', async () => {
  const letGo = server.standIn.hold('GET /me')
  const read = refreshHoldings()
  await letGo.reached
  await exchangeGems(10)
  letGo()
  await read
  await vi.waitFor(() => expect(shown()).toEqual(serverBalances()))
})

test('a late response to an exchange doesn’t remove what the user has received since', async () => {
  const letGo = server.standIn.hold('POST /me/wallet/exchange')
  const swap = exchangeGems(10)
  await letGo.reached
  giveGift(server.standIn, server.standIn.world.addUser(), me, 'bear')
  me.me.xp = 600
  refreshHoldings()
  await vi.waitFor(() => expect(shown()).toEqual(serverBalances()))
  letGo()
  expect(await swap).toBe('given')
  expect(shown()).toEqual(serverBalances())
  expect(useProgressStore.getState().xp).toBe(me.me.xp)
})

test('the repeated response to an exchange doesn’t hide what the user has received since the first one', async () => {
  server.standIn.trouble({ on: 'POST /me/wallet/exchange', drop: 'after' })
  const letGo = server.standIn.hold('POST /me/wallet/exchange')
  const swap = exchangeGems(10)
  await letGo.reached
  holdingsOf(me).coins += 500
  letGo()
  expect(await swap).toBe('given')
  await vi.waitFor(() => expect(shown()).toEqual(serverBalances()))
})

test('a late response to a purchase doesn’t hide what the user has received since', async () => {
  const letGo = server.standIn.hold('POST /games/cosmetics')
  const json = { kind: 'dice', ref: 'ruby' }
  const purchase = apiRequest('/games/cosmetics', { method: 'POST', json, fireAndForget: true }).then((response) =>
    applyWalletDelta(response),
  )
  await letGo.reached
  holdingsOf(me).coins += 500
  await syncWallet()
  letGo()
  await purchase
  await syncWallet()
  expect(shown()).toEqual(serverBalances())
})

test('after a refused payment, the balances are already right', async () => {
  holdingsOf(me).diamonds = 3
  expect(await exchangeGems(10)).toBe('refused')
  expect(shown()).toEqual(serverBalances())
})

test('a refusal for another reason doesn’t wait for the balances', async () => {
  server.standIn.trouble({ on: 'POST /me/wallet/exchange', status: 409, body: { error: 'closed' } })
  const letGo = server.standIn.hold('GET /me/wallet')
  expect(await exchangeGems(10)).toBe('refused')
  letGo()
})

test.each(['before', 'after'] as const)(
  'while a purchase has no response (lost %s the server has charged it), no more shows than the user can spend',
  async (drop) => {
    server.standIn.trouble({ on: 'POST /games/cosmetics', drop, times: 99 })
    buyFace()
    await sendPurchases()
    await syncWallet()
    expect(shown()[0]).toBe(drop === 'after' ? 3200 : 4100)
    // Another payment is deducted, too.
    holdingsOf(me).coins += 100
    const friend = server.standIn.world.addUser()
    expect(await sendGift(friend.id, 'rose')).toMatchObject({ ok: true })
    expect(shown()[0]).toBeLessThanOrEqual(serverBalances()[0]! - (drop === 'after' ? 0 : 900))
    server.standIn.endTroubles()
    await sendPurchases()
    await vi.waitFor(() => expect(shown()).toEqual(serverBalances()))
  },
)

test('a gift without a response is missing once from balances that are read between its attempts', async () => {
  const friend = server.standIn.world.addUser()
  server.standIn.trouble({ on: 'POST /users/:id/gift', drop: 'after', times: 2 })
  const letGo = server.standIn.hold('POST /users/:id/gift', { drop: 'after' })
  const gift = sendGift(friend.id, 'rose')
  await letGo.reached
  await syncWallet.runAgain()
  // The shown coins must not change again because of the gift, while the balances can't be read.
  server.standIn.trouble({ on: 'GET /me/wallet', drop: 'before', times: 99 })
  letGo()
  expect(await gift).toMatchObject({ why: 'unsure' })
  expect(shown()).toEqual(serverBalances())
})

test('while a purchase has no response, only what it can’t explain counts as missing, because it may be paid already', async () => {
  server.standIn.trouble({ on: 'POST /games/cosmetics', drop: 'after', times: 99 })
  buyFace()
  await sendPurchases()
  await syncWallet()
  expect(shown()[0]).toBe(3200)
  expect(await checkBalance({ price: 4100, currency: 'coin' })).toBe('unknown')
  expect(await checkBalance({ price: 5001, currency: 'gem' })).toBe('short')
  expect(await canPay({ price: 4100, currency: 'coin' })).toBe(false)
  expect(useStoreSheet.getState().open).toBe(false)
  expect(currentAlert()?.id).toBe('purchase')
  expect(await canPay({ price: 20_000, currency: 'coin' })).toBe(false)
  expect(useStoreSheet.getState()).toMatchObject({ open: true, reason: { kind: 'short', need: 16_800 } })
})

test('if something was too expensive after all, a user who has moved on sees no sheet, only that nothing was charged', async () => {
  holdingsOf(me).coins = 3
  const letGo = server.standIn.hold('POST /users/:id/gift')
  const gift = sendGift(server.standIn.world.addUser().id, 'rose')
  await letGo.reached
  guardNavigation()
  letGo()
  expect(await gift).toEqual({ ok: false, why: 'left' })
  expect(useStoreSheet.getState().open).toBe(false)
  expect(currentAlert()?.title).toBe(translate(getLocale(), 'wallet.refused'))
})

test('a balance that was requested before a purchase was paid doesn’t bring back its price', async () => {
  server.standIn.trouble({ on: 'POST /games/cosmetics', drop: 'before', times: 2 })
  buyFace()
  await sendPurchases()
  const letGo = server.standIn.hold('GET /me')
  const reading = refreshHoldings()
  await letGo.reached
  await sendPurchases()
  await syncWallet.runAgain()
  letGo()
  await reading
  expect(shown()).toEqual([4100, 5000])
})

test('an older response neither lowers the experience, nor hides or shortens a boost, nor ends Gold', () => {
  const requestedAt = performance.now() - 1
  const boost_until = Date.now() + 60_000
  applyWalletSnapshot({ coins: 7, xp: 600 }, performance.now())
  applyWalletSnapshot({ coins: 5, xp: 100, boost_until }, requestedAt)
  useWalletStore.getState().extendGold(1)
  applyWalletSnapshot({ coins: 5, boost_until: boost_until - 30_000 }, requestedAt, true)
  expect(useProgressStore.getState().xp).toBe(600)
  expect(useWalletStore.getState()).toMatchObject({ coins: 7, boostUntil: boost_until, gold: true })
})

test('only a response about the whole account ends Gold', async () => {
  useWalletStore.getState().extendGold(1)
  applyWalletSnapshot({ wallet: { coins: 7, gold_until: null } }, performance.now())
  server.standIn.trouble({ on: 'GET /me/wallet', drop: 'body' })
  expect(await syncWallet()).toBe(false)
  expect(useWalletStore.getState()).toMatchObject({ coins: 7, gold: true })
  await syncWallet()
  expect(useWalletStore.getState().gold).toBe(false)
})

test('overlapping responses cause only one more request', async () => {
  const letGo = [server.standIn.hold('GET /me'), server.standIn.hold('GET /me/wallet')]
  refreshHoldings()
  void syncWallet()
  await Promise.all(letGo.map(({ reached }) => reached))
  holdingsOf(me).coins += 45
  const before = walletReads()
  refreshHoldings()
  for (const go of letGo) go()
  await vi.waitFor(() => expect(shown()).toEqual(serverBalances()))
  await syncWallet.runAgain()
  expect(walletReads() - before).toBeLessThanOrEqual(3)
})

test('an item that was already bought on another phone stays and isn’t paid for again', async () => {
  await apiRequest('/games/cosmetics', { method: 'POST', json: { kind: 'avatar', ref: 'av-27' }, fireAndForget: true })
  const paid = serverBalances()
  buyFace()
  await sendQueuedWrites()
  await vi.waitFor(() => expect(shown()).toEqual(paid))
  expect(useWalletStore.getState().avatars).toContain('av-27')
  expect(currentAlert()).toBeNull()
})

test.each([
  ['a user who waits for the server learns that coins are missing', false, 7000, 'short'],
  ['a user who has moved on isn’t told that coins are missing', true, 7000, 'left'],
  ['for a user who has moved on, nothing counts as affordable', true, 5000, 'left'],
])('%s', async (_, movesOn, price, balance) => {
  useWalletStore.setState({ coins: 100 })
  const letGo = server.standIn.hold('GET /me/wallet')
  const answer = checkBalance({ price, currency: 'coin' })
  await letGo.reached
  if (movesOn) guardNavigation()
  letGo()
  expect(await answer).toBe(balance)
})

test('a purchase says so if the balance couldn’t be loaded', async () => {
  await server.signIn()
  server.standIn.trouble({ on: 'GET /me/wallet', status: 500, times: 9 })
  expect(await canPay({ price: 50, currency: 'coin' })).toBe(false)
  expect(currentAlert()?.id).toBe('purchase')
})

test('of two taps on something too expensive, only the second one opens the store', async () => {
  useWalletStore.setState({ coins: 100 })
  const openings = vi.fn()
  onTestFinished(useStoreSheet.subscribe(openings))
  const first = canPay({ price: 7000, currency: 'coin' })
  await Promise.resolve()
  const second = canPay({ price: 8000, currency: 'coin' })
  expect(await Promise.all([first, second])).toEqual([false, false])
  expect(openings).toHaveBeenCalledOnce()
  expect(useStoreSheet.getState().reason).toEqual({ kind: 'short', need: 3000 })
})
