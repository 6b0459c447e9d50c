/*
 * Tests the deck's paging against a test server that all tests here share. Before each test, a new
 * user signs in and a new deck is made, which reads the variable `ask` whenever it requests a
 * page. The tests call the deck's methods, then poll its store until the response has arrived. To
 * force a certain order or a failure, they hold back responses or let the server answer with
 * errors.
 */
import { afterAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { applyServerSettings, flushSettingsSave } from '#/account/settingsSync'
import { useBootstrapStore } from '#/core/access/bootstrapStore'
import { apiRequest } from '#/core/net/request/apiClient'
import { RETRY_PAUSES } from '#/core/net/writing/unsentQueues'
import { queuedKinds } from '#/core/net/writing/writeQueue'
import { MINUTE } from '#/lib/time'
import { withoutTimeout } from '#/lib/withoutTimeout.testing'
import { useLikesStore } from '#/people/likesStore'
import { useWalletStore } from '#/rewards/walletStore'
import { startStandIn } from '../../../dev/server/standIn'
import { createAroundDeck, type DeckAsk } from './aroundDeck'
import { DEFAULT_DECK_FILTERS, useDeckFiltersStore } from './deckFiltersStore'

const { standIn, signIn, stop } = await startStandIn()
afterAll(stop)

let ask: DeckAsk
let deck: ReturnType<typeof createAroundDeck>
/**
 * Reads `deck` at the time of the call, so it also works after a test has replaced the deck.
 */
const state = () => deck.store.getState()
/**
 * Counts what the server has received so far, so tests compare it with a count taken before.
 */
const countRequests = () => standIn.calls.filter(({ path }) => path.startsWith('/around')).length

beforeEach(async () => {
  await signIn({ email: `${Math.random()}@example.com` })
  // 50 users are more than one page of 30, so there is a second page to load.
  while (standIn.world.users.size < 50) standIn.world.addUser({ name: 'Somebody' }).seenAt = Date.now()
  ask = { scope: { mode: 'country' } }
  deck = createAroundDeck(() => ask)
})

test('pages load to the end, without duplicates', async () => {
  deck.reload()
  await expect.poll(() => state().people.length).toBe(30)
  expect(state()).toMatchObject({ ready: true, hasMore: true, empty: null, scope: 'everywhere' })
  deck.loadMore()
  // The first call has already set `loading`, so this one returns without a request.
  deck.loadMore()
  await expect.poll(() => state().hasMore).toBe(false)
  const ids = state().people.map(({ id }) => id)
  expect(new Set(ids).size).toBe(ids.length)
  const before = countRequests()
  // The last page came without a cursor, so a call without a tap stops early.
  deck.loadMore()
  expect(countRequests()).toBe(before)
})

test('a further page that fails leaves the cards, and is requested again after a pause or a tap', async () => {
  // Only the date is faked. Real timers keep running, which polling needs.
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  deck.reload()
  await expect.poll(() => state().hasMore).toBe(true)
  standIn.trouble({ on: 'GET /around', status: 503 })
  deck.loadMore()
  await expect.poll(() => state().stalled).toBe(true)
  expect(state().people).toHaveLength(30)
  const before = countRequests()
  // The clock has hardly moved since the failure, so the pause of 4000 ms still applies.
  deck.loadMore()
  expect(countRequests()).toBe(before)
  standIn.trouble({ on: 'GET /around', status: 503 })
  // `stalled` is already true, so polling couldn't notice a second failure. A retry without a tap
  // changes nothing in the store when it starts, so the first change is its failure.
  const failedAgain = new Promise((resolve) => deck.store.subscribe(resolve))
  vi.setSystemTime(Date.now() + 4001)
  deck.loadMore()
  await failedAgain
  expect(countRequests()).toBe(before + 1)
  // A tap doesn't wait, and hides the error.
  deck.loadMore(true)
  expect(state()).toMatchObject({ failed: false, stalled: false })
  await expect.poll(() => state().hasMore).toBe(false)
})

test('responses to older queries are ignored', async () => {
  const letGo = standIn.hold('GET /around')
  deck.reload()
  await letGo.reached
  // Lets `cityIdParam` turn the slug 'nowhere' into the id 2, which the query then sends as
  // `city_id`.
  useBootstrapStore.setState({ data: { cities: [{ id: 2, slug: 'nowhere' }] } })
  ask = { scope: { mode: 'city', cityId: 'nowhere' } }
  deck.reload()
  await expect.poll(() => state().ready).toBe(true)
  letGo()
  // The response to this later request arrives after that one.
  await apiRequest('/around?peek=1&limit=1')
  // The held response would have brought people and the scope 'everywhere'. Its generation is out
  // of date, so it changes nothing.
  expect(state()).toMatchObject({ people: [], scope: 'city' })
})

test('the server applies filters that have just changed, and tells how many people a wider search would find', async () => {
  useDeckFiltersStore.getState().set({ ...DEFAULT_DECK_FILTERS, verifiedOnly: true })
  // No explicit save is needed, because `reload` sends changed filters before it asks for the
  // first page.
  deck.reload()
  await expect.poll(() => state().empty).toMatchObject({ reason: 'filters' })
  expect(state().empty!.wider).toBeGreaterThan(0)
  useDeckFiltersStore.getState().reset()
})

test('a new account’s age limit of 60 is lifted, because the filters show “60+”', async () => {
  applyServerSettings({ discovery: { ageMax: 60 } }, performance.now())
  await flushSettingsSave()
  expect(standIn.calls.map(({ body }) => body)).toContainEqual({ discovery: { ageMax: 99 } })
})

// With one failure, the second attempt in `loadPage` saves the filters, and the page is empty
// because of them. With two, no page is requested, and the people of the old query are removed.
test.each([
  ['once, it is repeated', 1, { failed: false, empty: { reason: 'filters' } }],
  ['again, nobody is shown', 2, { failed: true, people: [] }],
])('if changed filters can’t be saved %s', async (_, times, shown) => {
  // The app would also send them again by itself.
  withoutTimeout(RETRY_PAUSES[0]!)
  deck.reload()
  // People must be here first, or the empty list in the second case would prove nothing.
  await expect.poll(() => state().people.length).toBe(30)
  standIn.trouble({ on: 'PATCH /me/settings', status: 503, times })
  useDeckFiltersStore.getState().set({ ...DEFAULT_DECK_FILTERS, verifiedOnly: true })
  onTestFinished(() => useDeckFiltersStore.getState().reset())
  deck.reload()
  await expect.poll(() => state().ready).toBe(true)
  expect(state()).toMatchObject(shown)
})

test('old people are loaded again when the user returns, and can be swiped meanwhile', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  deck.reload()
  await expect.poll(() => state().people.length).toBe(30)
  const before = countRequests()
  deck.reloadIfOld()
  // Just over the limit of 30 minutes. The call before it came too early, so only the next one
  // adds a request.
  vi.setSystemTime(Date.now() + 31 * MINUTE)
  deck.reloadIfOld()
  expect(state()).toMatchObject({ ready: true, people: { length: 30 } })
  await expect.poll(countRequests).toBe(before + 1)
})

test('stored cards can be swiped at once; the first page leaves the top one, and omits people already decided on', async () => {
  deck.reload()
  await expect.poll(() => state().people.length).toBe(30)
  const page = state().people
  // An id that the page doesn't contain, for a card that the server no longer lists.
  const elsewhere = { ...page[3]!, id: 999_999 }
  const laid = [page[5]!, elsewhere, page[2]!]
  const decided: number[] = []
  deck = createAroundDeck(() => ask, { laid, decidedIds: () => decided })
  expect(state()).toMatchObject({ ready: true, people: laid })
  deck.reload()
  // `hasMore` lets a user who has swiped all of them wait for the first page.
  expect(state()).toMatchObject({ ready: true, people: laid, hasMore: true })
  // The first card is decided on while the page is on its way, so `elsewhere` becomes the top
  // card. The page of 30 loses this person, which leaves 29, and the top card makes it 30 again.
  decided.push(page[5]!.id)
  await expect.poll(() => state().people.length).toBe(30)
  // The page lacks this person, but the finger may be on its way to the heart.
  const firstIds = state().people.map(({ id }) => id)
  expect(firstIds.slice(0, 2)).toEqual([elsewhere.id, page[0]!.id])

  // They may have hidden their profile, so the card is gone when the user returns later.
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  vi.setSystemTime(Date.now() + 31 * MINUTE)
  // `elsewhere` was remembered as `unlisted`, so it is removed at once, before the new page
  // arrives.
  deck.reloadIfOld()
  expect(state()).toMatchObject({ ready: true, people: { 0: { id: page[0]!.id } } })
})

test('a person whom the user likes elsewhere while a page is on its way isn’t dealt', async () => {
  deck.reload()
  await expect.poll(() => state().people.length).toBe(30)
  const { id } = state().people[0]!
  const letGo = standIn.hold('GET /around')
  deck.reload()
  // The request has reached the server, so the like below is certainly newer than it.
  await letGo.reached
  useLikesStore.getState().like(id, 'profile')
  await expect.poll(queuedKinds).toEqual([])
  letGo()
  await expect.poll(() => state().ready).toBe(true)
  expect(state().people.map((person) => person.id)).not.toContain(id)
})

test('a page from before a purchase doesn’t take the extra cards away, and the next one has the right number', async () => {
  const extraCards = () => useWalletStore.getState().extra
  const reload = async () => {
    // Sets `ready` to false at once, so the poll below can't succeed with the previous load.
    deck.reload()
    await expect.poll(() => state().ready).toBe(true)
  }
  await reload()
  const letGo = standIn.hold('GET /around')
  const reloading = reload()
  await letGo.reached
  useWalletStore.getState().watchVideo()
  await expect.poll(queuedKinds).toEqual([])
  const bought = extraCards()
  letGo()
  await reloading
  // Checks `bought > 0` too, because otherwise two zeros would pass.
  expect([bought > 0, extraCards()]).toEqual([true, bought])
  // On another phone.
  await apiRequest('/around/extra', { method: 'POST', json: { source: 'video' }, fireAndForget: true })
  await reload()
  expect(extraCards()).toBe(2 * bought)
})

test('a page without a list counts as a failure, not as the end of the deck', async () => {
  standIn.trouble({ on: 'GET /around', status: 200, body: null })
  deck.reload()
  await expect.poll(() => state().ready).toBe(true)
  expect(state()).toMatchObject({ failed: true, empty: null })
})

test('a quiet look for newcomers that breaks off half-way doesn’t prevent later ones', async () => {
  const { data } = (await apiRequest('/around?limit=2')) as { data: { id: number }[] }
  deck = createAroundDeck(() => ask, { decidedIds: () => data.map(({ id }) => id) })
  // Both people are already decided on, but there is a cursor, so `loadPage` goes on to the next
  // page, which fails.
  standIn.trouble({ on: 'GET /around', status: 200, body: { data, meta: { cursor: '2' } } })
  standIn.trouble({ on: 'GET /around', status: 503, times: 9 })
  const before = countRequests()
  deck.lookForNewcomers()
  await expect.poll(() => countRequests() - before).toBeGreaterThan(1)
  // A quiet failure leaves no trace in the store that could be polled, so this gives it time to
  // finish.
  await new Promise((resolve) => setTimeout(resolve, 100))
  standIn.endTroubles()
  expect(state().people).toEqual([])
  // Works only if the failure has reset the cursor, because `lookForNewcomers` does nothing while
  // there is one.
  deck.lookForNewcomers()
  await expect.poll(() => state().people.length).toBeGreaterThan(0)
})
