import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { apiRequest } from '#/core/net/apiClient'
import { sendQueuedWrites } from '#/core/net/writeQueue'
import { currentAlert } from '#/ui/kit/alertStore'
import { guardNavigation } from '#/ui/kit/guardNavigation'
import { giveGift } from '../../dev/server/routes/gifts'
import { holdingsOf } from '../../dev/server/routes/session'
import { standInForTests } from '../../dev/server/standInForTests'
import type { User } from '../../dev/server/world'
import { useProgressStore } from './level/progressStore'
import { sendPurchases } from './purchases'
import { refreshHoldings } from './refreshHoldings'
import { canPay, confirmMissing, useStoreSheet } from './wallet/storeSheet'
import { exchangeGems } from './wallet/walletCalls'
import { applyWalletSnapshot, syncWallet, useWalletStore } from './walletStore'

const server = standInForTests()
let me: User
beforeEach(async () => {
  me = await server.signIn({ me: { coins: 5000, diamonds: 5000, xp: 100 } })
  await syncWallet()
})

const shown = () => [useWalletStore.getState().coins, useWalletStore.getState().diamonds]
const serverBalances = () => [holdingsOf(me).coins, holdingsOf(me).diamonds]
const walletReads = () => server.standIn.calls.filter(({ method, path }) => method === 'GET' && path === '/me/wallet').length

test('balances requested before an exchange don’t undo it', async () => {
  const letGo = server.standIn.hold('GET /me')
  refreshHoldings()
  await letGo.reached
  await exchangeGems(10)
  letGo()
  await vi.waitFor(() => expect(server.standIn.calls.filter(({ path }) => path === '/me')).toHaveLength(2))
  await syncWallet()
  expect(shown()).toEqual(serverBalances())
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

test('after a refused payment, the balances are already right', async () => {
  holdingsOf(me).diamonds = 3
  expect(await exchangeGems(10)).toBe('refused')
  expect(shown()).toEqual(serverBalances())
})

test('nobody is told that gems are missing because a purchase has no response yet', async () => {
  holdingsOf(me).diamonds = 100
  await syncWallet()
  server.standIn.trouble({ on: 'POST /around/extra', drop: 'after', times: 2 })
  useWalletStore.getState().buyPack()
  await sendPurchases()
  await syncWallet()
  expect(useWalletStore.getState().diamonds).toBe(0)
  expect(await confirmMissing({ price: 10, currency: 'gem' })).toBe(0)
})

test('a purchase that still gets no response may be charged already, so nobody is sent to the store', async () => {
  holdingsOf(me).coins = 1000
  await syncWallet()
  server.standIn.trouble({ on: 'POST /games/cosmetics', drop: 'after', times: 99 })
  useWalletStore.getState().buyDice('obsidian', 450)
  await vi.waitFor(() => expect(holdingsOf(me).coins).toBe(550))
  await syncWallet()
  expect(await canPay({ price: 500, currency: 'coin' })).toBe(false)
  expect(useStoreSheet.getState().open).toBe(false)
})

test('only a response about the whole account ends Gold', async () => {
  useWalletStore.getState().extendGold(1)
  applyWalletSnapshot({ wallet: { coins: 7, gold_until: null } })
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
  await apiRequest('/games/cosmetics', { method: 'POST', json: { kind: 'dice', ref: 'ruby' }, fireAndForget: true })
  const paid = serverBalances()
  useWalletStore.getState().buyDice('ruby', 60)
  await sendQueuedWrites()
  await vi.waitFor(() => expect(shown()).toEqual(paid))
  expect(useWalletStore.getState().dice).toContain('ruby')
  expect(currentAlert()).toBeNull()
})

test.each([
  ['a user who waits for the server learns how much is missing', false, 7000, 2000],
  ['a user who has moved on isn’t told that coins are missing', true, 7000, null],
  ['for a user who has moved on, nothing counts as affordable', true, 5000, null],
])('%s', async (_, movesOn, price, missing) => {
  useWalletStore.setState({ coins: 100 })
  const letGo = server.standIn.hold('GET /me/wallet')
  const answer = confirmMissing({ price, currency: 'coin' })
  if (movesOn) guardNavigation()
  letGo()
  expect(await answer).toBe(missing)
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
  const answers = [7000, 8000].map((price) => canPay({ price, currency: 'coin' }))
  expect(await Promise.all(answers)).toEqual([false, false])
  expect(openings).toHaveBeenCalledOnce()
  expect(useStoreSheet.getState().reason).toEqual({ kind: 'short', need: 3000 })
})
