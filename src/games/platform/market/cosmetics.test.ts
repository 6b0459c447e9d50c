import { expect, test } from 'vitest'
import { useStoreSheet } from '#/rewards/wallet/storeSheet'
import { useWalletStore } from '#/rewards/walletStore'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { holdingsOf } from '../../../../dev/server/routes/session'
import { standInForTests } from '../../../../dev/server/standInForTests'
import { buyInMarket, buyStallItem } from './cosmetics'

const server = standInForTests()

test.each([
  ['is bought if the server’s balance is enough', false, 550],
  ['isn’t bought if the user has tapped something else meanwhile', true, 1000],
])('an item that seems too expensive %s', async (_, hasMovedOn, left) => {
  const user = await server.signIn(server.standIn.world.addUser({ me: { coins: 1000 } }))
  // One coin short of the price, so the purchase hangs on the balance that the server reports:
  // 1000 − 450 leaves 550.
  useWalletStore.setState({ coins: 449 })
  const letGo = server.standIn.hold('GET /me/wallet')
  const bought = buyInMarket('/games/cosmetics', { price: 450, currency: 'coin' }, { kind: 'dice', ref: 'obsidian' })
  // The tap must come while the balance is still being read, so the test waits until that request
  // has arrived.
  await letGo.reached
  if (hasMovedOn) guardNavigation()
  letGo()
  expect((await bought).ok).toBe(!hasMovedOn)
  expect(holdingsOf(user).coins).toBe(left)
})

test('if the server has fewer gems than the phone, the user learns how many are missing', async () => {
  await server.signIn(server.standIn.world.addUser({ me: { diamonds: 30 } }))
  useWalletStore.setState({ diamonds: 100 })
  server.standIn.trouble({ on: 'POST /games/cosmetics', status: 409, body: { error: 'insufficient_gems' } })
  const outcome = await buyInMarket('/games/cosmetics', { price: 50, currency: 'gem' }, { kind: 'club', ref: 'madrid' })
  expect(outcome).toEqual({ ok: false, why: 'short' })
  // 50 − 30 = 20, counted from the server's gems. By the phone's 100, nothing would be missing.
  expect(useStoreSheet.getState()).toMatchObject({ open: true, tab: 'gem', reason: { kind: 'short', need: 20 } })
})

test('if the response is lost and the server then says that the item is owned, the user has just bought it', async () => {
  await server.signIn()
  useWalletStore.setState({ coins: 1000 })
  server.standIn.trouble({ on: 'POST /games/cosmetics', drop: 'after' })
  // Meets the repeated request. `buyInMarket` takes `owned` for a success only if `isRepeated` is
  // set; otherwise it is a refusal.
  server.standIn.trouble({ on: 'POST /games/cosmetics', status: 409, body: { error: 'owned' } })
  const outcome = await buyInMarket('/games/cosmetics', { price: 450, currency: 'coin' }, { kind: 'dice', ref: 'obsidian' })
  expect(outcome).toMatchObject({ ok: true })
})

test('an item whose response was lost was bought, and the one that the user has bought since stays theirs', async () => {
  const user = await server.signIn()
  useWalletStore.setState({ coins: 1000 })
  const buyDie = (id: string, known: string[]) => buyStallItem('dice', { id, price: 60, currency: 'coin' }, () => known)
  server.standIn.trouble({ on: 'POST /games/cosmetics', drop: 'after', times: 3 })
  expect(await buyDie('ruby', [])).toMatchObject({ why: 'unsure' })
  expect(await buyDie('pearl', [])).toMatchObject({ ok: true })
  const paid = holdingsOf(user).coins
  // The server's list names the ruby but not the later pearl, which `mergeOwnedIds` adds from the
  // known ids. The ruby isn't paid for twice.
  expect(await buyDie('ruby', ['pearl'])).toEqual({ ok: true, owned: ['ruby', 'pearl'] })
  expect(holdingsOf(user).coins).toBe(paid)
})

test.each([
  ['the server', { error: 'not_found' }, 'missing'],
  ['a proxy, whatever became of the purchase', '<html>', 'unsure'],
])('if “not found” comes from %s, the user learns the truth', async (_, body, why) => {
  await server.signIn()
  useWalletStore.setState({ coins: 1000 })
  server.standIn.trouble({ on: 'POST /games/cosmetics', status: 404, body, times: 3 })
  // A 404 becomes `missing` only when `buy` reports a refusal; any other reason, such as `unsure`,
  // is passed on unchanged.
  expect(await buyInMarket('/games/cosmetics', { price: 60, currency: 'coin' }, { kind: 'dice', ref: 'ruby' })).toEqual({ ok: false, why })
})
