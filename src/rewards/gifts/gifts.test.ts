import { afterEach, beforeEach, expect, test } from 'vitest'
import { useBadgeStore } from '#/rewards/badges/badgeStore'
import { syncBadges } from '#/rewards/badges/badgeSync'
import { give } from '../../../dev/server/routes/gifts'
import { startStandIn } from '../../../dev/server/standIn'
import { loadUserGifts, saveWishes, sendGift, useUserGiftsStore } from './giftCalls'
import { loadInventory, loadSentGifts, loadUnseenGifts, toGiftRecord, useUnseenGiftsStore } from './giftInventory'
import { GIFTS, giftById, meltValue } from './gifts'
import { useGiftsStore } from './giftsStore'

let server: Awaited<ReturnType<typeof startStandIn>>
beforeEach(async () => {
  server = await startStandIn()
})
afterEach(() => server.stop())

const coinsOf = (user: { me: Record<string, unknown> }) => user.me.coins

test('a gift whose answer was lost is paid once, also when the person taps again', async () => {
  const sara = await server.signIn({ email: 'sara@example.com' })
  const reza = server.standIn.world.addUser({ name: 'Reza' })
  server.standIn.trouble({ on: 'POST /users/:id/gift', drop: 'after', times: 3 })
  expect(await sendGift(reza.id, 'tea')).toEqual({ ok: false, error: 'offline' })
  expect(await sendGift(reza.id, 'tea')).toMatchObject({ ok: true, coins: 1200, wish: false })
  expect(coinsOf(server.standIn.world.users.get(sara.id)!)).toBe(1200)
  // A definite answer ends it: the next one is another gift.
  expect(await sendGift(reza.id, 'tea')).toMatchObject({ ok: true, coins: 1160 })
})

test('refusals carry their reason, and a granted wish leaves the list that is shown', async () => {
  const sara = await server.signIn({ email: 'sara@example.com' })
  const reza = server.standIn.world.addUser({ name: 'Reza' })
  server.standIn.world.bag('wishes', () => new Map<number, string[]>()).set(reza.id, ['rose', 'cake'])
  expect(await sendGift(sara.id, 'tea')).toEqual({ ok: false, error: 'gift_self' })
  expect(await sendGift(reza.id, 'crown')).toEqual({ ok: false, error: 'insufficient_gems' })
  await loadUserGifts(reza.id)
  expect(await sendGift(reza.id, 'cake')).toMatchObject({ ok: true, wish: true })
  expect(useUserGiftsStore.getState().byUser[reza.id]?.wishes).toEqual(['rose'])
})

test('wishes that the server refuses come back, and those with a lost answer are read from it', async () => {
  await server.signIn({ email: 'sara@example.com' })
  expect(await saveWishes(['rose'])).toBe(true)
  server.standIn.trouble({ on: 'PUT /me/gifts/wishes', status: 422 })
  expect(await saveWishes(['tea'])).toBe(false)
  expect(useGiftsStore.getState().wishes).toEqual(['rose'])
  server.standIn.trouble({ on: 'PUT /me/gifts/wishes', drop: 'after' })
  expect(await saveWishes(['tea', 'cake'])).toBe(true)
  expect(useGiftsStore.getState().wishes).toEqual(['tea', 'cake'])
})

test('what arrives is read for the shelf and for unwrapping', async () => {
  const { id } = await server.signIn({ email: 'sara@example.com' })
  const { world, realtime } = server.standIn
  const reza = world.addUser({ name: 'Reza' })
  give({ world, realtime }, reza, world.users.get(id)!, 'bear')
  await loadInventory()
  await loadUnseenGifts()
  expect(useGiftsStore.getState().got).toMatchObject([{ gift: 'bear', who: String(reza.id), whoName: 'Reza' }])
  expect(useUnseenGiftsStore.getState().list).toMatchObject([{ gift: 'bear', from: { id: reza.id }, cut: 45 }])
})

test('a gift that was sent while the earlier ones were read stands among them', async () => {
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

test('what was counted without a connection earns its badge at the next sync', async () => {
  await server.signIn({ email: 'sara@example.com' })
  server.standIn.trouble({ on: 'POST /me/badges/signal', status: 503 })
  useGiftsStore.getState().send('bear', '7')
  expect(await syncBadges()).toBe(true)
  expect(useBadgeStore.getState()).toMatchObject({ earned: { giver: expect.any(Number) }, fresh: expect.arrayContaining(['giver']) })
})

test('rows of other kinds and of unknown gifts are no gifts', () => {
  const row = { id: 1, kind: 'gift', ref: 'tea', at: 5, source: { kind: 'chest' } }
  expect(toGiftRecord(row)).toMatchObject({ key: 'inv:1', who: 'chest' })
  expect(toGiftRecord({ ...row, ref: 'toaster' })).toBeNull()
  expect(toGiftRecord({ ...row, kind: 'frame' })).toBeNull()
})

test('the catalogue: 99 different gifts, each tier with its value', () => {
  expect(new Set(GIFTS.map(({ id }) => id)).size).toBe(99)
  expect(['tea', 'cake', 'guitar', 'ring', 'crown'].map((id) => meltValue(giftById(id)!))).toEqual([12, 45, 180, 270, 900])
})
