import { afterAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { apiRequest } from '#/core/net/request/apiClient'
import { setSoundEnabled } from '#/core/sound/engine'
import { saveOpenWork } from '#/lib/foreground'
import { fieldsOf } from '#/lib/readFields'
import { useBlocksStore } from '#/people/blocksStore'
import { onLikeRefused, useLikesStore } from '#/people/likesStore'
import { usePassesStore } from '#/people/passesStore'
import type { Person } from '#/people/person'
import { useBadgeStore } from '#/rewards/badges/badgeStore'
import { useWalletStore } from '#/rewards/walletStore'
import { useSheetQueue } from '#/ui/navigation/interruptions/whenFree'
import { startStandIn } from '../../../dev/server/standIn'
import { createAroundDeck } from './aroundDeck'
import type { PersonCard } from './dealDeck'
import { createDeckPlay, earlierDecision } from './deckPlay'
import { remainingCards } from './pile'

const { standIn, signIn, stop } = await startStandIn()
afterAll(stop)
setSoundEnabled(false)

const onRefused = vi.fn()
let people: readonly Person[] = []
let play: ReturnType<typeof createDeckPlay>
const deck = createAroundDeck(() => ({ scope: { mode: 'country' } }))

const cursor = () => play.store.getState().decided.length
const cardOf = (person: Person): PersonCard => ({ kind: 'person', person, km: null })
const used = () => useWalletStore.getState().used
/** Number of cards used, according to the server. */
const usedThere = async () => fieldsOf(fieldsOf(fieldsOf(await apiRequest('/around?limit=1')).meta).quota).used
const decide = async (decision: 'like' | 'pass' | 'gift') => {
  const before = cursor()
  expect(play.decide(cardOf(people[before]!), decision)).toBe(true)
  await expect.poll(cursor).toBe(before + 1)
}

beforeEach(async () => {
  await signIn({ email: `${Math.random()}@example.com` })
  for (let k = 0; k < 14; k++) standIn.world.addUser({ name: `Somebody ${k}` }).seenAt = Date.now()
  deck.reload()
  await expect.poll(() => deck.store.getState().ready).toBe(true)
  people = deck.store.getState().people
  play = createDeckPlay({ onSwap: () => {}, onRefused })
  onRefused.mockClear()
  return play.startListening()
})

test('each decision spends one card on the phone and on the server, and two quick swipes spend only one', async () => {
  expect(people.length).toBeGreaterThan(10)
  expect(play.decide(cardOf(people[0]!), 'like')).toBe(true)
  expect(play.decide(cardOf(people[1]!), 'like')).toBe(false)
  await expect.poll(cursor).toBe(1)
  await decide('pass')
  expect(used()).toBe(2)
  expect(useLikesStore.getState().ids).toEqual([people[0]!.id])
  expect(usePassesStore.getState().people.map(({ id }) => id)).toEqual([people[1]!.id])
  await expect.poll(usedThere).toBe(2)
})

test('once the last card has left, no more are dealt until the user gets new ones', async () => {
  for (let card = 0; card < 9; card++) await decide('pass')
  expect(play.store.getState().out).toBe(false)
  play.decide(cardOf(people[9]!), 'pass')
  expect(play.store.getState().out).toBe(false)
  await expect.poll(() => play.store.getState().out).toBe(true)
  useWalletStore.setState({ diamonds: 135 })
  useWalletStore.getState().buyPack()
  expect(play.store.getState().out).toBe(false)
})

test('undo takes back a pass or a like, but not a gift, and each card comes back', async () => {
  await decide('pass')
  await decide('like')
  await decide('gift')
  for (const [left, back] of [
    [2, 'gift'],
    [1, 'like'],
    [0, 'pass'],
  ] as const) {
    expect(play.undo()).toBe(true)
    await expect.poll(cursor).toBe(left)
    expect([used(), play.store.getState().back]).toEqual([left, back])
  }
  expect(play.undo()).toBe(false)
  expect([useLikesStore.getState().ids, usePassesStore.getState().people]).toEqual([[], []])
  await expect.poll(() => standIn.calls.map(({ method, path }) => `${method} ${path}`)).toContain(`DELETE /users/${people[1]!.id}/like`)
})

test('a pass takes back a like that the user has given in the profile, and undo restores it', async () => {
  const { id } = people[0]!
  useLikesStore.getState().like(id, 'profile')
  const lists = () => [useLikesStore.getState().ids, usePassesStore.getState().people.map((pass) => pass.id)]
  await decide('pass')
  expect(lists()).toEqual([[], [id]])
  play.undo()
  await expect.poll(cursor).toBe(0)
  expect(lists()).toEqual([[id], []])
})

test.each(['a new card', 'a card that was taken back', 'a passed card'])(
  '%s leaves the deck when its person is liked on their profile',
  async (what) => {
    if (what !== 'a new card') await decide('pass')
    if (what === 'a card that was taken back') {
      play.undo()
      await expect.poll(cursor).toBe(0)
    }
    useLikesStore.getState().like(people[0]!.id, 'profile')
    expect(play.undo()).toBe(false)
    expect(remainingCards(people.map(cardOf), play.store.getState())[0]!.person.id).toBe(people[1]!.id)
  },
)

test('shown from the start, passed people come again and cost no card, and liked ones don’t', async () => {
  await decide('like')
  await decide('pass')
  play.replayDeal()
  const deal = people.slice(0, 2).map(cardOf)
  expect(remainingCards(deal, play.store.getState()).map(({ person }) => person.id)).toEqual([people[1]!.id])
  play.decide(deal[1]!, 'pass')
  await expect.poll(cursor).toBe(1)
  expect(used()).toBe(2)
  await expect.poll(usedThere).toBe(2)
})

test('undoing the like of a person who was passed before makes them passed again', async () => {
  await decide('pass')
  play.replayDeal()
  play.decide(cardOf(people[0]!), 'like')
  await expect.poll(cursor).toBe(1)
  await expect.poll(() => useLikesStore.getState().ids).toEqual([people[0]!.id])
  play.undo()
  await expect.poll(cursor).toBe(0)
  expect([useLikesStore.getState().ids, usePassesStore.getState().people.map(({ id }) => id)]).toEqual([[], [people[0]!.id]])
  expect(used()).toBe(1)
})

test.each(['like', 'pass'] as const)(
  'until the server knows that a %s was taken back, other filters don’t remove the card',
  async (decision) => {
    await decide(decision)
    const letGo = standIn.hold(`DELETE /users/:id/${decision}`)
    play.undo()
    await expect.poll(cursor).toBe(0)
    play.restartDeal()
    expect(remainingCards([], play.store.getState()).map(({ person }) => person.id)).toEqual([people[0]!.id])
    letGo()
  },
)

test('a like whose response is lost stays, is sent again, and counts once', async () => {
  standIn.trouble({ on: 'POST /users/:id/like', drop: 'after' })
  await decide('like')
  await expect.poll(() => standIn.calls.filter(({ path }) => path === `/users/${people[0]!.id}/like`)).toHaveLength(2)
  expect(useLikesStore.getState().ids).toEqual([people[0]!.id])
  expect([used(), await usedThere(), onRefused.mock.calls.length]).toEqual([1, 1, 0])
})

test('a refused like or undo is reverted and reported', async () => {
  standIn.trouble({ on: 'POST /users/:id/like', status: 409 })
  await decide('like')
  await expect.poll(() => onRefused.mock.calls).toEqual([['like', people[0]]])
  expect([used(), useLikesStore.getState().ids]).toEqual([0, []])
  // No second notice about it waits or shows.
  const { waiting, current } = useSheetQueue.getState()
  expect([waiting, current]).toEqual([[], null])

  await decide('pass')
  standIn.trouble({ on: 'DELETE /users/:id/pass', status: 403 })
  play.undo()
  await expect.poll(() => onRefused.mock.lastCall).toEqual(['undo', people[1]])
  await expect.poll(cursor).toBe(2)
  expect([used(), usePassesStore.getState().people.length]).toEqual([1, 1])
})

const refuseNextLike = () => standIn.trouble({ on: 'POST /users/:id/like', status: 409 })
test.each<[what: string, prepare: () => Promise<void>]>([
  [
    'was refunded by an undo',
    async () => {
      await decide('like')
      play.undo()
      const undone = `DELETE /users/${people[0]!.id}/like`
      await expect.poll(() => standIn.calls.map(({ method, path }) => `${method} ${path}`)).toContain(undone)
    },
  ],
  [
    'was refunded after another refusal',
    async () => {
      refuseNextLike()
      await decide('like')
      await expect.poll(() => useLikesStore.getState().ids).toEqual([])
    },
  ],
  [
    'was spent on an earlier pass',
    async () => {
      await decide('pass')
      play.replayDeal()
    },
  ],
])('a refused like refunds nothing if the card %s', async (_, prepare) => {
  useWalletStore.setState({ used: 5 })
  await prepare()
  const before = used()
  const { id } = people[0]!
  refuseNextLike()
  const refused = vi.fn(() => false)
  onTestFinished(onLikeRefused(refused))
  if (earlierDecision(id)) play.decide(cardOf(people[0]!), 'like')
  else useLikesStore.getState().like(id, 'profile')
  await expect.poll(() => refused.mock.calls).toEqual([[id]])
  expect(used()).toBe(before)
})

test.each(['ids', 'muted'] as const)('a card can’t be undone once its person is blocked or muted (%s)', async (list) => {
  await decide('pass')
  useBlocksStore.setState({ [list]: [people[0]!.id] })
  expect(play.undo()).toBe(false)
})

test('a decision counts at once if the user leaves the app during its animation', async () => {
  play.decide(cardOf(people[0]!), 'like')
  await saveOpenWork()
  expect([used(), useLikesStore.getState().ids]).toEqual([1, [people[0]!.id]])
})

test('liking a person again costs no card, and doesn’t count as a new like', async () => {
  useLikesStore.setState({ ids: [people[0]!.id] })
  const before = useBadgeStore.getState().counts['like.sent'] ?? 0
  await decide('like')
  expect([used(), useBadgeStore.getState().counts['like.sent'] ?? 0]).toEqual([0, before])
})

test('a page requested before a decision doesn’t refund its card', async () => {
  const letGo = standIn.hold('GET /around')
  deck.reload()
  await letGo.reached
  useWalletStore.getState().spendCard()
  letGo()
  await expect.poll(() => deck.store.getState().ready).toBe(true)
  expect(used()).toBe(1)
})
