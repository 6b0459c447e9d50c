import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { useProfileStore } from '#/account/profileStore'
import { placeValue } from '#/account/profileValues'
import { apiRequest } from '#/core/net/request/apiClient'
import { setSoundEnabled } from '#/core/sound/engine'
import { allCities } from '#/core/text/cities'
import { saveOpenWork } from '#/lib/foreground'
import { mulberry32 } from '#/lib/mulberry32'
import { HOUR } from '#/lib/time'
import { useBlocksStore } from '#/people/blocksStore'
import { toPeople } from '#/people/person'
import { useWalletStore } from '#/rewards/walletStore'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { DEFAULT_DECK_FILTERS, useDeckFiltersStore } from './deckFiltersStore'
import { NEXT_MS } from './deckPlay'
import { remainingCards } from './pile'
import { restoreCards } from './restoreCards'
import { type Deck, useDeck } from './useDeck'

const { signIn, script } = claimStandIn({ town: true })
setSoundEnabled(false)

let deck: Deck
function Hold() {
  'use no memo' // It assigns variables of the test.
  const now = useDeck({ onSwap: () => {}, onRefused: (what, { id }) => expect.fail(`${what} of ${id} was refused`) })
  deck = now
  return null
}
const lying = () => remainingCards(deck.deal, deck.play.store.getState()).map(({ person }) => person.id)
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

beforeEach(async () => {
  await script('endTroubles')
  await signIn()
  useWalletStore.setState({ gold: true })
})
afterEach(() => void vi.useRealTimers())

test.each([1, 2])(
  'in a hundred cards with random events, nobody appears twice or is lost, and undo returns the last one (%i)',
  async (seed) => {
    const random = mulberry32(seed)
    const pickRandom = <T,>(list: readonly T[]) => list[Math.floor(random() * list.length)]!
    const { data } = (await apiRequest('/around?limit=100&scope=everywhere&peek=1')) as { data: unknown }
    const everybody = toPeople(data).map(({ id }) => id)
    expect(everybody).toHaveLength(100)

    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] })
    await render(<Hold />)
    const decided: number[] = []
    const hidden = new Set<number>()
    let offline = 0
    const events = {
      decide: () => {
        const [id] = lying()
        const card = deck.deal.find(({ person }) => person.id === id)!
        expect(decided, `${id} comes twice`).not.toContain(id)
        expect(hidden.has(id!), `${id} is hidden`).toBe(false)
        expect(deck.play.decide(card, pickRandom(['like', 'pass', 'pass', 'gift']))).toBe(true)
        decided.push(id!)
      },
      undo: async () => {
        const last = decided.findLast((id) => !hidden.has(id))
        expect(deck.play.undo()).toBe(last !== undefined)
        if (last === undefined) return
        decided.splice(decided.indexOf(last), 1)
        await pass(NEXT_MS)
        expect(lying()[0]).toBe(last)
      },
      hide: () => {
        const id = pickRandom(random() < 0.7 && decided.length ? decided : lying())
        hidden.add(id)
        if (random() < 0.5) useBlocksStore.getState().block(id)
        else useBlocksStore.getState().mute(id)
      },
      cut: () => script('trouble', { drop: pickRandom(['before', 'after']) }),
      leave: async () => {
        if (offline) return
        offline = 12
        await script('trouble', { drop: 'before', times: 1000 })
      },
    }
    const course = [...Array(14).fill('decide'), 'undo', 'undo', 'undo', 'hide', 'cut', 'leave'] as (keyof typeof events)[]

    for (let left = everybody.length; left; left = everybody.filter((id) => !decided.includes(id) && !hidden.has(id)).length) {
      if (offline && !--offline) {
        await pass(60_000)
        await script('endTroubles')
        dispatchEvent(new Event('online'))
      }
      if (lying().length) await events[pickRandom(course)]()
      else if (offline) offline = 1
      // The pile is empty: more people are loading, or need a retry.
      else {
        await vi.waitFor(() => {
          if (deck.failed) deck.retry()
          expect(lying()).not.toEqual([])
        })
      }
      await pass(NEXT_MS)
    }
  },
)

test('the first picture loads before its card renders', async () => {
  const load = vi.spyOn(Image.prototype, 'src', 'set')
  onTestFinished(() => load.mockRestore())
  await render(<Hold />)
  await expect.poll(() => lying().length).toBeGreaterThan(0)
  expect(load.mock.calls).toEqual([[deck.deal[0]!.person.photos[0]]])
})

test('a user who sets their city sees people from there', async () => {
  await render(<Hold />)
  await expect.poll(() => lying().length).toBeGreaterThan(0)
  // The stand-in server numbers its cities in the order of this list.
  const home = allCities().findIndex(({ id }) => id === 'mashhad') + 1
  await apiRequest('/me/place', { method: 'PUT', json: { mode: 'manual', city_id: home }, fireAndForget: true })
  const first = () => deck.deal[0]?.person.city.en
  expect(first()).not.toBe('Mashhad')
  placeValue.applyServerValues({ place: { mode: 'off' } }, performance.now())
  // The first reading isn't a change.
  await Promise.resolve()
  placeValue.applyServerValues({ place: { mode: 'manual', cityId: 'mashhad' } }, performance.now())
  await expect.poll(first).toBe('Mashhad')
})

test('cards from the user’s earlier city aren’t kept for the next start', async () => {
  await render(<Hold />)
  await expect.poll(() => deck.ready && lying().length).toBeGreaterThan(0)
  await saveOpenWork()
  expect(restoreCards(deck.key)).not.toEqual([])
  await script('hold', { on: 'GET /around' })
  placeValue.applyServerValues({ place: { mode: 'manual', cityId: 'tehran' } }, performance.now())
  await Promise.resolve()
  placeValue.applyServerValues({ place: { mode: 'manual', cityId: 'mashhad' } }, performance.now())
  await expect.poll(() => deck.ready).toBe(false)
  await saveOpenWork()
  expect(restoreCards(deck.key)).toEqual([])
  await script('letGo')
})

test('the top card isn’t stored again if the server lacks its person, nor any card as newer than it is', async () => {
  const stored = () => restoreCards(deck.key).map(({ id }) => id)
  const first = await render(<Hold />)
  await expect.poll(() => lying().length).toBeGreaterThan(5)
  await saveOpenWork()
  const [gone, next] = stored()
  await first.unmount()

  vi.useFakeTimers({ toFake: ['Date'] })
  vi.setSystemTime(Date.now() + 20 * HOUR)
  await script('trouble', { on: 'GET /around', status: 503, times: 9 })
  const offline = await render(<Hold />)
  await expect.poll(() => deck.failed || deck.people.length > 0).toBe(true)
  await saveOpenWork()
  expect(stored()[0]).toBe(gone)
  vi.setSystemTime(Date.now() + 5 * HOUR)
  expect(stored()).toEqual([])
  vi.setSystemTime(Date.now() - 5 * HOUR)
  await offline.unmount()
  await script('endTroubles')

  const { data } = (await apiRequest('/around?limit=30&scope=everywhere&peek=1')) as { data: { id: number }[] }
  await script('trouble', { on: 'GET /around', status: 200, body: { data: data.filter(({ id }) => id !== gone), meta: {} } })
  await render(<Hold />)
  await expect.poll(() => deck.dealtAt).toBeGreaterThan(0)
  expect(lying()[0]).toBe(gone)
  await saveOpenWork()
  expect(stored()[0]).toBe(next)
})

test('people are loaded again when gold membership brings back a filter', async () => {
  onTestFinished(useDeckFiltersStore.getState().reset)
  useWalletStore.setState({ gold: false })
  useDeckFiltersStore.getState().set({ ...DEFAULT_DECK_FILTERS, gender: 'w' })
  await render(<Hold />)
  await expect.poll(() => lying().length).toBeGreaterThan(0)
  const body = { data: [], meta: { empty: { reason: 'filters', wider: 9 } } }
  await script('trouble', { on: 'GET /around', status: 200, body, times: 9 })
  useWalletStore.setState({ gold: true })
  await expect.poll(() => deck.reason).toBe('filters')
})

test('when everybody was seen, the deck learns that filters hide more people', async () => {
  const { data } = (await apiRequest('/around?limit=1')) as { data: unknown }
  await script('trouble', { on: 'GET /around', status: 200, body: { data, meta: {} } })
  await render(<Hold />)
  await expect.poll(() => lying().length).toBe(1)
  const body = { data: [], meta: { empty: { reason: 'filters', wider: 6 } } }
  await script('trouble', { on: 'GET /around', status: 200, body })
  deck.play.decide(deck.deal[0]!, 'pass')
  await expect.poll(() => deck.reason).toBe('filters')
  expect([deck.empty?.wider, deck.deal.length]).toEqual([6, 1])
})

test('after the last card, the user can start over at once, also without a connection', async () => {
  const { data } = (await apiRequest('/around?limit=1')) as { data: unknown }
  await script('trouble', { on: 'GET /around', status: 200, body: { data, meta: {} } })
  await render(<Hold />)
  await expect.poll(() => lying().length).toBe(1)
  await script('trouble', { on: 'GET /around', drop: 'before', times: 9 })
  deck.play.decide(deck.deal[0]!, 'pass')
  await expect.poll(() => deck.instead).not.toBeNull()
  await new Promise((resolve) => setTimeout(resolve, 500))
  expect([deck.instead, deck.failed]).toEqual(['out', false])
})

test('the cards stay when a new phone learns the account’s filters, and go when another phone changes them', async () => {
  onTestFinished(useDeckFiltersStore.getState().reset)
  useProfileStore.setState({ forUser: null })
  await render(<Hold />)
  await expect.poll(() => lying().length).toBeGreaterThan(0)
  await script('hold', { on: 'GET /around' })
  const applyServerFilters = (ageTo: number) => useDeckFiltersStore.getState().hydrate({ ...DEFAULT_DECK_FILTERS, ageTo })
  useProfileStore.setState({ forUser: '1' })
  applyServerFilters(40)
  // Meanwhile, a reload would have begun.
  await apiRequest('/me')
  expect([deck.filters.ageTo, deck.ready]).toEqual([40, true])
  applyServerFilters(30)
  await expect.poll(() => deck.ready).toBe(false)
  await script('letGo')
})
