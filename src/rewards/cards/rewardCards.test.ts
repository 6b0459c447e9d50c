import { expect, test, vi } from 'vitest'
import { queuedKinds } from '#/core/net/writing/writeQueue'
import { storeTokens } from '#/core/session/tokens'
import { clearAlert, pushAlert } from '#/ui/kit/notices/alertStore'
import { isWaiting } from '#/ui/navigation/interruptions/kinds'
import { useSheetQueue } from '#/ui/navigation/interruptions/whenFree'
import { issueRewardCard } from '../../../dev/server/routes/rewardCards'
import { standInForTests } from '../../../dev/server/standInForTests'
import { useWalletStore } from '../walletStore'
import {
  bestRewardCard,
  firstNewRewardCard,
  loadRewardCards,
  markRewardCardSeen,
  openRewardCards,
  parseRewardCard,
  putRewardCard,
  type RewardCard,
  scratchRewardCard,
  useRewardCardsStore,
} from './rewardCards'

const server = standInForTests()
const cards = () => useRewardCardsStore.getState().cards
const reads = () => server.standIn.calls.filter(({ path }) => path === '/me/rewards').length
const visitor = async () => server.standIn.world.users.get((await server.signIn()).id)!

test('a prize is paid once, even if the response was lost', async () => {
  const user = await visitor()
  const { id } = issueRewardCard(server.standIn.world, user, { kind: 'coin', amount: 150 })
  await loadRewardCards()
  server.standIn.trouble({ on: 'POST /me/rewards/:id/scratch', drop: 'after', times: 3 })
  expect(await scratchRewardCard(id)).toEqual({ ok: false, why: 'unsure' })
  expect(await scratchRewardCard(id)).toMatchObject({ ok: true, card: { state: 'landed' } })
  expect(cards()[0]!.state).toBe('landed')
  expect(useWalletStore.getState().coins).toBe(1390)
})

test('cards are loaded at most once a minute unless forced, and a card is marked as seen once', async () => {
  const user = await visitor()
  const { id } = issueRewardCard(server.standIn.world, user, { kind: 'code', off: { month: 40_000, year: 250_000 } })
  await Promise.all([loadRewardCards(), loadRewardCards()])
  await loadRewardCards()
  expect(reads()).toBe(1)
  await loadRewardCards(true)
  expect(reads()).toBe(2)
  expect(cards()[0]!.prize.amount).toBe(250_000)
  markRewardCardSeen(id)
  markRewardCardSeen(id)
  expect(cards()[0]!.seen).toBe(true)
  expect(server.standIn.calls.filter(({ path }) => path.endsWith('/seen')).length).toBeLessThanOrEqual(1)
})

test('a card that was seen while the list was on its way doesn’t open again', async () => {
  const { id } = issueRewardCard(server.standIn.world, await visitor(), { kind: 'gem', amount: 5 })
  await loadRewardCards(true)
  const letGo = server.standIn.hold('GET /me/rewards')
  const read = loadRewardCards(true)
  await letGo.reached
  markRewardCardSeen(id)
  await vi.waitFor(() => expect(queuedKinds()).toEqual([]))
  server.standIn.trouble({ on: 'GET /me/rewards', drop: 'before', times: 9 })
  letGo()
  await read
  expect(firstNewRewardCard(cards())).toBeNull()
})

test('a user who opens the cards before signing in sees the best one once it has loaded', async () => {
  await storeTokens(null)
  openRewardCards()
  const user = await visitor()
  const { id } = issueRewardCard(server.standIn.world, user, { kind: 'gem', amount: 5 }, { seen: true })
  await loadRewardCards()
  expect(useRewardCardsStore.getState().open).toBe(id)
})

test('a card opened from a notification shows at once, also below a notice, and the next new one waits', async () => {
  const { id } = issueRewardCard(server.standIn.world, await visitor(), { kind: 'gem', amount: 5 })
  pushAlert({ id: 'copied', title: 'Copied', ms: 0 })
  openRewardCards()
  await expect.poll(() => useRewardCardsStore.getState().open).toBe(id)
  clearAlert()
  useRewardCardsStore.getState().hide()
  await expect.poll(() => useSheetQueue.getState()).toMatchObject({ current: null, hasRecentlyInterrupted: true })
})

test('cards that the last user has asked for don’t open by themselves for the next one', async () => {
  issueRewardCard(server.standIn.world, await visitor(), { kind: 'gem', amount: 5 }, { seen: true })
  useSheetQueue.setState({ isWriting: true })
  openRewardCards()
  await expect.poll(() => isWaiting(useSheetQueue.getState(), 'opened')).toBe(true)
  await storeTokens(null)
  useSheetQueue.setState({ isWriting: false })
  issueRewardCard(server.standIn.world, await visitor(), { kind: 'gem', amount: 5 }, { seen: true })
  await loadRewardCards()
  expect([useRewardCardsStore.getState().open, useSheetQueue.getState().over]).toEqual([null, []])
})

const card = (id: number, change: Partial<RewardCard>): RewardCard => ({
  ...parseRewardCard({ id, state: 'new', expires_at: 100, prize: { kind: 'gem', amount: 5 } })!,
  ...change,
})
const ids = (list: RewardCard[]) => [firstNewRewardCard(list, 50)?.id, bestRewardCard(list, 50)?.id]

test.each<[string, RewardCard[], (number | undefined)[]]>([
  ['none', [], [undefined, undefined]],
  ['a card that expires right now', [card(1, { expiresAt: 50 })], [undefined, 1]],
  ['a seen card and a new one', [card(1, { seen: true }), card(2, {})], [2, 1]],
  ['old ones', [card(1, { state: 'used' }), card(2, { state: 'expired' })], [undefined, 1]],
  ['a running card after an old one', [card(1, { state: 'used' }), card(2, { state: 'running' })], [undefined, 2]],
])('the card that opens by itself, and the one that opens on request: %s', (_, list, expected) => {
  expect(ids(list)).toEqual(expected)
})

test('an updated card keeps its place, and a new one comes first', () => {
  useRewardCardsStore.setState({ cards: [card(1, {}), card(2, {})] })
  putRewardCard(card(2, { state: 'landed' }))
  putRewardCard(card(3, {}))
  expect(cards().map(({ id, state }) => `${id} ${state}`)).toEqual(['3 new', '1 new', '2 landed'])
})
