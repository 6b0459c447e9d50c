import { afterEach, beforeEach, expect, test } from 'vitest'
import { noteChange } from '#/core/net/request/topics'
import { storeTokens } from '#/core/session/tokens'
import { useBlocksStore } from '#/people/blocksStore'
import { useBadgeStore } from '#/rewards/badges/badgeStore'
import { syncBadges } from '#/rewards/badges/badgeSync'
import { giveGift } from '../../../dev/server/routes/gifts'
import { startStandIn } from '../../../dev/server/standIn'
import { useWalletStore } from '../walletStore'
import { loadMyWishes, loadUserGifts, saveWishes, sendGift, useUserGiftsStore } from './giftCalls'
import {
  loadInventory,
  loadMoreInventory,
  loadMoreSentGifts,
  loadSentGifts,
  loadUnseenGifts,
  markGiftsSeen,
  toGiftRecord,
  useGiftInventoryStore,
  useSentGiftsStore,
  useUnseenGiftsStore,
} from './giftInventory'
import { GIFTS, giftById, meltValue } from './gifts'
import { useGiftsStore } from './giftsStore'

let server: Awaited<ReturnType<typeof startStandIn>>
beforeEach(async () => {
  server = await startStandIn()
  // Sara has the same id in each test, so her data and unsent changes would stay.
  await server.signIn({ email: 'mina@example.com' })
})
afterEach(() => server.stop())

const coinsOf = (user: { me: Record<string, unknown> }) => user.me.coins

test('a gift whose response was lost is paid once, even if the user taps again', async () => {
  const sara = await server.signIn({ email: 'sara@example.com' })
  const reza = server.standIn.world.addUser({ name: 'Reza' })
  server.standIn.trouble({ on: 'POST /users/:id/gift', drop: 'after', times: 3 })
  const tap = (occasion?: 'birthday') => sendGift(reza.id, 'tea', occasion)
  expect(await tap()).toEqual({ ok: false, why: 'unsure' })
  // The birthday may become known after the first tap.
  expect(await tap('birthday')).toEqual({ ok: true, wish: false })
  expect(coinsOf(server.standIn.world.users.get(sara.id)!)).toBe(1200)
  // A definite response ends the operation, so the next tap sends a new gift.
  expect(await tap()).toMatchObject({ ok: true })
  expect(useWalletStore.getState().coins).toBe(1160)
})

test('without an account, a gift isn’t said to be perhaps on its way', async () => {
  await storeTokens(null)
  useWalletStore.setState({ coins: 100 })
  expect(await sendGift(-3, 'tea')).toEqual({ ok: false, why: 'account' })
})

test('refusals contain their reason, and a fulfilled wish is removed from the shown list', async () => {
  const sara = await server.signIn({ email: 'sara@example.com' })
  const reza = server.standIn.world.addUser({ name: 'Reza' })
  server.standIn.world.dataOf('wishes', () => new Map<number, string[]>()).set(reza.id, ['rose', 'cake'])
  expect(await sendGift(sara.id, 'tea')).toEqual({ ok: false, why: 'blocked' })
  expect(await sendGift(reza.id, 'crown')).toEqual({ ok: false, why: 'short' })
  const strict = server.standIn.world.addUser({ name: 'Omid', me: { settings: { privacy: { messageFrom: 'mutual' } } } })
  expect(await sendGift(strict.id, 'tea')).toEqual({ ok: false, why: 'limited' })
  await loadUserGifts(reza.id)
  expect(await sendGift(reza.id, 'cake')).toMatchObject({ ok: true, wish: true })
  expect(useUserGiftsStore.getState().byUser[reza.id]?.wishes).toEqual(['rose'])
  // The gift is also on the person's shelf at once.
  await expect.poll(() => useUserGiftsStore.getState().byUser[reza.id]?.shelf).toEqual([{ ref: 'cake', n: 1 }])
})

test('refused wishes are undone, and after a lost response the list is loaded from the server', async () => {
  await server.signIn({ email: 'sara@example.com' })
  expect(await saveWishes(['rose'])).toBe(true)
  server.standIn.trouble({ on: 'PUT /me/gifts/wishes', status: 422 })
  expect(await saveWishes(['tea'])).toBe(false)
  expect(useGiftsStore.getState().wishes).toEqual(['rose'])
  server.standIn.trouble({ on: 'PUT /me/gifts/wishes', drop: 'after' })
  expect(await saveWishes(['tea', 'cake'])).toBe(true)
  expect(useGiftsStore.getState().wishes).toEqual(['tea', 'cake'])
})

test('an older response doesn’t undo wishes that are being saved, however long that takes', async () => {
  await server.signIn({ email: 'sara@example.com' })
  const [list, saving] = [server.standIn.hold('GET /me/gifts/wishes'), server.standIn.hold('PUT /me/gifts/wishes')]
  const read = loadMyWishes()
  await list.reached
  const saved = saveWishes(['rose'])
  await saving.reached
  const before = { status: 200, body: { wishes: [] }, times: 9 }
  server.standIn.trouble({ on: 'GET /me/gifts/wishes', ...before })
  list()
  await read
  expect(useGiftsStore.getState().wishes).toEqual(['rose'])
  saving()
  expect(await saved).toBe(true)
  expect(useGiftsStore.getState().wishes).toEqual(['rose'])
})

test('a received gift is loaded for the shelf and for unwrapping', async () => {
  const { id } = await server.signIn({ email: 'sara@example.com' })
  const { world, realtime } = server.standIn
  const reza = world.addUser({ name: 'Reza' })
  giveGift({ world, realtime }, reza, world.users.get(id)!, 'bear')
  await loadInventory()
  await loadUnseenGifts()
  expect(useGiftsStore.getState().got).toMatchObject([{ gift: 'bear', who: String(reza.id), whoName: 'Reza' }])
  expect(useUnseenGiftsStore.getState().list).toMatchObject([{ gift: 'bear', from: { id: reza.id }, cut: 45 }])
})

test('a gift that has come while the phone slept is still wrapped when the shelf is read', async () => {
  const { id } = await server.signIn({ email: 'sara@example.com' })
  const { world, realtime } = server.standIn
  await loadUnseenGifts()
  giveGift({ world, realtime }, world.addUser({ name: 'Reza' }), world.users.get(id)!, 'bear')
  await loadInventory(true)
  expect(useUnseenGiftsStore.getState().list).toMatchObject([{ gift: 'bear' }])
})

test('a gift to an account that was deleted since stays in the list', async () => {
  await server.signIn({ email: 'sara@example.com' })
  const reza = server.standIn.world.addUser({ name: 'Reza' })
  await sendGift(reza.id, 'tea')
  server.standIn.world.users.delete(reza.id)
  await loadSentGifts(true)
  expect(useGiftsStore.getState().sent).toMatchObject([{ gift: 'tea', whoName: undefined }])
})

test.each([
  ['received', 'got', loadInventory, loadMoreInventory, useGiftInventoryStore],
  ['sent', 'sent', loadSentGifts, loadMoreSentGifts, useSentGiftsStore],
] as const)('%s gifts load page by page up to the last one', async (_, side, load, loadMore, store) => {
  const { id } = await server.signIn({ email: 'sara@example.com' })
  const { world, realtime } = server.standIn
  const [sara, reza] = [world.users.get(id)!, world.addUser({ name: 'Reza' })]
  const [from, to] = side === 'got' ? [reza, sara] : [sara, reza]
  for (let k = 0; k < 51; k++) giveGift({ world, realtime }, from, to, 'tea')
  await load(true)
  const state = () => [useGiftsStore.getState()[side].length, store.getState().cursor === null]
  expect(state()).toEqual([50, false])
  expect(await loadMore()).toBe(true)
  expect(state()).toEqual([51, true])
})

test('a gift from a blocked person isn’t offered for unwrapping until the block ends', async () => {
  const { id } = await server.signIn({ email: 'sara@example.com' })
  const { world, realtime } = server.standIn
  const [reza, mina] = [world.addUser({ name: 'Reza' }), world.addUser({ name: 'Mina' })]
  for (const from of [reza, mina]) giveGift({ world, realtime }, from, world.users.get(id)!, 'bear')
  const offered = () => useUnseenGiftsStore.getState().list.map(({ from }) => from?.name)
  await loadUnseenGifts(true)
  useBlocksStore.setState({ ids: [reza.id] })
  expect(offered()).toEqual(['Mina'])
  await loadUnseenGifts(true)
  expect(offered()).toEqual(['Mina'])
  useBlocksStore.setState({ ids: [] })
  expect(offered().sort()).toEqual(['Mina', 'Reza'])
})

test('a gift sent while the list was loading is included in it', async () => {
  await server.signIn({ email: 'sara@example.com' })
  const reza = server.standIn.world.addUser({ name: 'Reza' })
  const letGo = server.standIn.hold('GET /me/gifts/sent')
  const reading = loadSentGifts(true)
  await letGo.reached
  await sendGift(reza.id, 'tea')
  const again = loadSentGifts(true)
  letGo()
  await Promise.all([reading, again])
  expect(useGiftsStore.getState().sent).toMatchObject([{ gift: 'tea', who: String(reza.id) }])
})

test('actions counted offline earn their badge at the next sync', async () => {
  await server.signIn({ email: 'sara@example.com' })
  server.standIn.trouble({ on: 'POST /me/badges/signal', status: 503 })
  useGiftsStore.getState().send('bear', '7')
  expect(await syncBadges()).toBe(true)
  expect(useBadgeStore.getState()).toMatchObject({ earned: { giver: expect.any(Number) }, fresh: expect.arrayContaining(['giver']) })
})

test('a gift unwrapped during a request isn’t offered again, even if the server hasn’t been told yet', async () => {
  const { id } = await server.signIn({ email: 'sara@example.com' })
  const { world, realtime } = server.standIn
  const reza = world.addUser({ name: 'Reza' })
  for (const gift of ['bear', 'rose']) giveGift({ world, realtime }, reza, world.users.get(id)!, gift)
  await loadUnseenGifts(true)
  const unseen = () => useUnseenGiftsStore.getState().list
  const [first, second] = unseen()
  const letGo = server.standIn.hold('GET /me/inventory/unseen')
  const reading = loadUnseenGifts(true)
  await letGo.reached
  await markGiftsSeen([first!.id])
  letGo()
  await reading
  expect(unseen()).toEqual([second])
  server.standIn.trouble({ on: 'POST /me/inventory/seen', status: 503, times: 99 })
  await markGiftsSeen([second!.id])
  await loadUnseenGifts(true)
  expect(unseen()).toEqual([])
})

test.each([null, {}, { data: null }, { data: {} }])('the response %j contains no badges or gifts, so the known ones stay', async (body) => {
  const { id } = await server.signIn({ email: 'sara@example.com' })
  const { world, realtime } = server.standIn
  giveGift({ world, realtime }, world.addUser({ name: 'Reza' }), world.users.get(id)!, 'bear')
  await loadInventory(true)
  useGiftsStore.getState().send('bear', '7')
  await syncBadges()
  const known = () => [useGiftsStore.getState().got.length, Object.keys(useBadgeStore.getState().earned)]
  const before = known()
  expect(before).toEqual([1, expect.arrayContaining(['giver'])])
  for (const on of ['GET /me/inventory', 'GET /me/badges']) server.standIn.trouble({ on, status: 200, body })
  await loadInventory(true)
  expect(await syncBadges()).toBe(false)
  expect([known(), useGiftInventoryStore.getState().failed]).toEqual([before, true])
})

test('other items and unknown gifts are skipped', () => {
  const row = { id: 1, kind: 'gift', ref: 'tea', at: 5, source: { kind: 'chest' } }
  expect(toGiftRecord(row)).toMatchObject({ key: 'inv:1', who: 'chest' })
  expect(toGiftRecord({ ...row, ref: 'toaster' })).toBeNull()
  expect(toGiftRecord({ ...row, kind: 'frame' })).toBeNull()
})

test('the catalogue has 99 different gifts, and each tier has its value', () => {
  expect(new Set(GIFTS.map(({ id }) => id)).size).toBe(99)
  expect(['tea', 'cake', 'guitar', 'ring', 'crown'].map((id) => meltValue(giftById(id)!))).toEqual([12, 45, 180, 270, 900])
})

test('a gift won while the shelf was loading stays on it', async () => {
  const { id } = await server.signIn({ email: 'sara@example.com' })
  const { world, realtime } = server.standIn
  const letGo = server.standIn.hold('GET /me/inventory')
  const reading = loadInventory(true)
  await letGo.reached
  giveGift({ world, realtime }, null, world.users.get(id)!, 'tea')
  useGiftsStore.getState().receive('tea', 'chest', undefined, { social: false, isPaid: true })
  // As the response to the spin does.
  noteChange('gifts')
  letGo()
  await reading
  expect(useGiftsStore.getState().got).toMatchObject([{ gift: 'tea', who: 'chest' }])
})

test('a wish that the user has just fulfilled isn’t shown again, even if the list was requested before and comes late', async () => {
  await server.signIn({ email: 'sara@example.com' })
  const reza = server.standIn.world.addUser({ name: 'Reza' })
  server.standIn.world.dataOf('wishes', () => new Map<number, string[]>()).set(reza.id, ['tea'])
  const letGo = server.standIn.hold('GET /users/:id/gifts')
  const reading = loadUserGifts(reza.id, true)
  await letGo.reached
  expect(await sendGift(reza.id, 'tea')).toMatchObject({ ok: true })
  letGo()
  await reading
  await expect.poll(() => useUserGiftsStore.getState().byUser[reza.id]).toMatchObject({ wishes: [], total: 1 })
})
