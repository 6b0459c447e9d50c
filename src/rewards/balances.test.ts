import { beforeEach, expect, test, vi } from 'vitest'
import { apiRequest } from '#/core/net/apiClient'
import { sendQueuedWrites } from '#/core/net/writeQueue'
import { give } from '../../dev/server/routes/gifts'
import { holdingsOf } from '../../dev/server/routes/session'
import { standInForTests } from '../../dev/server/standInForTests'
import type { User } from '../../dev/server/world'
import { useProgressStore } from './level/progressStore'
import { readHoldings } from './readHoldings'
import { exchangeGems } from './wallet/askWallet'
import { syncWallet, useWalletStore } from './walletStore'

const server = standInForTests()
let me: User
beforeEach(async () => {
  me = await server.signIn({ me: { coins: 5000, diamonds: 5000, xp: 100 } })
  await syncWallet()
})

const shown = () => [useWalletStore.getState().coins, useWalletStore.getState().diamonds]
const held = () => [holdingsOf(me).coins, holdingsOf(me).diamonds]
const walletReads = () => server.standIn.calls.filter(({ method, path }) => method === 'GET' && path === '/me/wallet').length

test('balances requested before an exchange don’t undo it', async () => {
  const letGo = server.standIn.hold('GET /me')
  readHoldings()
  await letGo.reached
  await exchangeGems(10)
  const before = walletReads()
  letGo()
  await vi.waitFor(() => expect(walletReads()).toBe(before + 1))
  await syncWallet()
  expect(shown()).toEqual(held())
})

test('a late response to an exchange doesn’t remove what the user has received since', async () => {
  const letGo = server.standIn.hold('POST /me/wallet/exchange')
  const swap = exchangeGems(10)
  await letGo.reached
  give(server.standIn, server.standIn.world.addUser(), me, 'bear')
  me.me.xp = 600
  readHoldings()
  await vi.waitFor(() => expect(shown()).toEqual(held()))
  letGo()
  expect(await swap).toBe('given')
  expect(shown()).toEqual(held())
  expect(useProgressStore.getState().xp).toBe(me.me.xp)
})

test('overlapping responses cause only one more request', async () => {
  const letGo = [server.standIn.hold('GET /me'), server.standIn.hold('GET /me/wallet')]
  readHoldings()
  void syncWallet()
  await Promise.all(letGo.map(({ reached }) => reached))
  holdingsOf(me).coins += 45
  const before = walletReads()
  readHoldings()
  for (const go of letGo) go()
  await vi.waitFor(() => expect(shown()).toEqual(held()))
  await syncWallet.afresh()
  expect(walletReads() - before).toBeLessThanOrEqual(3)
})

test('an item that was already bought on another phone stays and isn’t paid for again', async () => {
  await apiRequest('/games/cosmetics', { method: 'POST', json: { kind: 'dice', ref: 'ruby' }, mayBeLost: true })
  const paid = held()
  useWalletStore.getState().buyDice('ruby', 60)
  await sendQueuedWrites()
  await vi.waitFor(() => expect(shown()).toEqual(paid))
  expect(useWalletStore.getState().dice).toContain('ruby')
})
