import { Link, MemoryRouter, useLocation } from 'react-router'
import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { type Bootstrap, useBootstrapStore } from '#/core/access/bootstrapStore'
import { setLocale } from '#/core/i18n/locale'
import { apiRequest } from '#/core/net/request/apiClient'
import { provideSessionSync } from '#/core/session/resync'
import { useSessionStore } from '#/core/session/sessionStore'
import { storeTokens } from '#/core/session/tokens'
import { allCities } from '#/core/text/cities'
import { useGamesHub } from '#/games/platform/hub/hubStore'
import { HOUR } from '#/lib/time'
import { EMPTY_PERSON, type Person } from '#/people/person'
import { useGoldLimit } from '#/rewards/wallet/showGoldLimit'
import '#/ui/theme.css'
import { pressAtOnce, pressIfThere } from '#/ui/kit/taps/pressAtOnce.testing'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { type ApiPost, type Post, toPosts } from '../post'
import { cachedPosts, cachePosts } from '../postRecords'
import { ExploreTab } from './ExploreTab'
import { useExploreFeedStore } from './exploreFeed'
import { useExploreSettings } from './exploreSettings'

const { signIn, script } = claimStandIn({ town: true })

const Where = () => {
  const { pathname, search } = useLocation()
  return <output data-search={search}>{pathname}</output>
}
const renderTab = (address = '/explore') =>
  render(
    <MemoryRouter initialEntries={[address]}>
      <div style={{ position: 'fixed', inset: 0 }}>
        <ExploreTab active />
      </div>
      <Where />
      <Link to="/explore?q=%23travel">A tag elsewhere</Link>
    </MemoryRouter>,
  )
const tiles = () => document.querySelectorAll('.bento-tile')
const scroller = () => document.querySelector('[data-tab-scroller]')!
const field = () => page.getByRole('textbox', { name: 'Search' })

beforeEach(async () => {
  setLocale('en')
  useExploreSettings.getState().reset()
  await signIn()
  // The start-up data contains the cities.
  useBootstrapStore.setState({ data: (await apiRequest('/app/bootstrap')) as Bootstrap })
})

test('a long feed renders only few tiles, and each stays in its place', async () => {
  await renderTab()
  await expect.poll(() => tiles().length).toBeGreaterThan(5)
  const [block] = useExploreFeedStore.getState().blocks!
  const [post] = cachedPosts(block!.ids)
  const ids = cachePosts(
    Array.from({ length: 500 }, (_, k) => ({ ...post!, id: k + 1, author: { ...EMPTY_PERSON, id: 9000 + k } })),
    0,
  )
  useExploreFeedStore.setState({ blocks: [{ ...block!, ids }], cursors: {} })
  await expect.poll(() => scroller().scrollHeight).toBeGreaterThan(20_000)
  const height = scroller().scrollHeight
  const first = tiles()[0]!.getBoundingClientRect().top + scroller().scrollTop
  for (const top of [8000, 16_000, height]) {
    scroller().scrollTo({ top })
    await expect.poll(() => [...tiles()].some((tile) => Math.abs(tile.getBoundingClientRect().top) < innerHeight)).toBe(true)
    expect([tiles().length < 90, scroller().scrollHeight]).toEqual([true, height])
  }
  scroller().scrollTo({ top: 0 })
  await expect.poll(() => tiles()[0]!.getBoundingClientRect().top + scroller().scrollTop).toBe(first)
})

test('an old feed is loaded again when the user returns to its top', async () => {
  await renderTab()
  await expect.poll(() => tiles().length).toBeGreaterThan(5)
  scroller().scrollTo({ top: 500 })
  const at = Date.now() - HOUR
  useExploreFeedStore.setState({ at })
  scroller().scrollTo({ top: 100 })
  await new Promise(requestAnimationFrame)
  expect(useExploreFeedStore.getState()).toMatchObject({ at, loading: false })
  scroller().scrollTo({ top: 0 })
  await expect.poll(() => useExploreFeedStore.getState().at).toBeGreaterThan(at)
})

test.each([
  [
    'when the network is back',
    () => {
      // The page listens only after it has rendered, which may take a while on a busy machine.
      const calls = setInterval(() => dispatchEvent(new Event('online')), 100)
      onTestFinished(() => clearInterval(calls))
    },
  ],
  ['after a tap', () => pressAtOnce(page.getByRole('button', { name: 'Try again' }))],
])('an interrupted feed continues %s', async (_, goOn) => {
  await renderTab()
  await expect.poll(() => tiles().length).toBeGreaterThan(5)
  const count = () => useExploreFeedStore.getState().blocks![0]!.ids.length
  const first = count()
  await script('trouble', { on: 'GET /explore', status: 503 })
  // A page that is still loading moves the end again, so this keeps scrolling.
  const atEnd = () => {
    scroller().scrollTo({ top: scroller().scrollHeight })
    return page.getByRole('button', { name: 'Try again' }).elements()
  }
  await expect.poll(atEnd).toHaveLength(1)
  const before = count()
  expect(before).toBeGreaterThanOrEqual(first)
  await goOn()
  await expect.poll(count).toBeGreaterThan(before)
})

test('the filter for videos finds all of them, however far down the feed they are', async () => {
  const all: Post[] = []
  for (let cursor: string | null = ''; cursor !== null; ) {
    const reply = (await apiRequest(`/explore?limit=24&cursor=${cursor}`)) as { data: ApiPost[]; meta: { cursor: string | null } }
    all.push(...toPosts(reply.data))
    cursor = reply.meta.cursor
  }
  const last = all.findLast(({ kind }) => kind === 'video')!
  expect(all.indexOf(last)).toBeGreaterThan(24)
  await renderTab()
  await expect.poll(() => tiles().length).toBeGreaterThan(5)
  await page.getByRole('button', { name: 'Videos' }).click()
  const atEnd = () => {
    scroller().scrollTo({ top: scroller().scrollHeight })
    return page.getByRole('button', { name: `${last.caption} — ${last.author.name}` }).elements()
  }
  await expect.poll(atEnd).toHaveLength(1)
})

test('a guest without an account is told so and gets one by a tap, and samples are shown only while nobody is signed in', async () => {
  await storeTokens()
  useSessionStore.setState({ userId: null, guestAt: 1 })
  provideSessionSync({ resync: async () => void (await signIn()), refresh: async () => {} })
  await renderTab()
  const again = page.getByRole('button', { name: 'Try again' })
  await expect.element(again).toBeVisible()
  expect(tiles()).toHaveLength(0)
  await pressAtOnce(again)
  await expect.poll(() => tiles().length).toBeGreaterThan(5)
  await expect.element(again).not.toBeInTheDocument()

  await storeTokens()
  useSessionStore.setState({ userId: null, guestAt: null })
  await expect.element(page.getByRole('heading', { name: 'Hot' })).toBeVisible()
  useSessionStore.setState({ guestAt: 1 })
  await expect.element(again).toBeVisible()
  expect(tiles()).toHaveLength(0)
})

test('a search finds people, posts and tags, and a chosen tag narrows it until the user removes it', async () => {
  await renderTab()
  await page.getByRole('button', { name: /^Search/ }).click()
  await field().fill('hikin')
  await expect.element(page.getByRole('heading', { name: 'Hashtags' })).toBeVisible()
  await page
    .getByRole('button', { name: /^#hiking/ })
    .first()
    .click()
  await expect.element(page.getByRole('heading', { name: 'Posts in #hiking' })).toBeVisible()
  await expect.element(field()).toHaveValue('')
  await userEvent.click(field())
  await userEvent.keyboard('{Backspace}')
  await expect.element(page.getByRole('heading', { name: 'Recent' })).toBeVisible()
})

test('a URL can contain a search text', async () => {
  await renderTab('/explore?q=%23travel')
  await expect.element(page.getByRole('heading', { name: 'Posts in #travel' })).toBeVisible()
})

test('back closes a search that a link has opened, but first removes a limit that the user has set there', async () => {
  await renderTab('/explore?q=%23travel')
  await page.getByRole('button', { name: 'Remove #travel' }).click()
  await field().fill('hikin')
  await page
    .getByRole('button', { name: /^#hiking/ })
    .first()
    .click()
  await expect.element(page.getByRole('heading', { name: 'Posts in #hiking' })).toBeVisible()
  history.back()
  await expect.element(page.getByRole('heading', { name: 'Recent' })).toBeVisible()
  history.back()
  await expect.element(field()).not.toBeInTheDocument()
})

test('a search text from a URL replaces an open search', async () => {
  await renderTab('/explore?q=hiking')
  await expect.element(field()).toHaveValue('hiking')
  page
    .getByRole('link', { name: 'A tag elsewhere', includeHidden: true })
    .element()
    .dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }))
  await expect.element(page.getByRole('heading', { name: 'Posts in #travel' })).toBeVisible()
  await expect.element(field()).toHaveValue('')
})

test('a search without a response says so, and can be repeated', async () => {
  await renderTab()
  await expect.poll(() => tiles().length).toBeGreaterThan(5)
  for (const on of ['GET /search/users', 'GET /search/tags', 'GET /search/posts']) await script('trouble', { on, status: 503, times: 99 })
  await page.getByRole('button', { name: /^Search/ }).click()
  await field().fill('hiking')
  const again = page.getByRole('button', { name: 'Try again' })
  await expect.element(again).toBeVisible()
  await script('endTroubles')
  pressIfThere(again)
  await expect.element(page.getByRole('heading', { name: 'Hashtags' })).toBeVisible()
})

test('the filter for nearby people is for gold members, and a tap says so', async () => {
  await renderTab()
  await page.getByRole('button', { name: /^Near me/ }).click()
  expect(useGoldLimit.getState()).toEqual({ source: 'nearby', open: true })
})

test('a city shows all posts from there', async () => {
  await renderTab()
  await expect.poll(() => tiles().length).toBeGreaterThan(5)
  await page.getByRole('button', { name: /^Search/ }).click()
  const city = page.getByRole('button', { name: /^Tehran/ })
  await expect.element(city).toBeVisible()
  // The feed is still growing.
  const tehranCount = () =>
    cachedPosts(useExploreFeedStore.getState().blocks![0]!.ids).filter(({ author }) => author.cityId === 'tehran').length
  await expect.poll(() => Number(/\d+/.exec(city.element().textContent ?? '')![0]) - tehranCount()).toBe(0)
  await city.click()
  const shown = () => page.getByRole('dialog', { name: 'Search' }).element().querySelectorAll('.aspect-square').length
  await expect.poll(() => shown() - tehranCount()).toBe(0)
  expect(tehranCount()).toBeGreaterThan(0)
  // The same if the city was found by its name.
  await page.getByRole('button', { name: 'Remove Tehran' }).click()
  await field().fill('tehran')
  await page.getByRole('button', { name: 'Tehran', exact: true }).click()
  await expect.element(field()).toHaveValue('')
  await expect.poll(() => shown() - tehranCount()).toBe(0)
  // Scrolls to the end of the feed.
  const scrollToEnd = () => {
    page.getByRole('dialog', { name: 'Search' }).element().querySelector('.overflow-y-auto')!.scrollTo({ top: 1e6 })
    return useExploreFeedStore.getState().cursors.feed
  }
  await expect.poll(scrollToEnd).toBeNull()
  await expect.poll(() => shown() - tehranCount()).toBe(0)
})

test('a city is found by its name as long as posts from there may still be loaded', async () => {
  await renderTab()
  await expect.poll(() => tiles().length).toBeGreaterThan(5)
  const known = new Set(cachedPosts(useExploreFeedStore.getState().blocks![0]!.ids).map(({ author }) => author.cityId))
  const { name } = allCities().find((city) => !known.has(city.id))!
  await page.getByRole('button', { name: /^Search/ }).click()
  await field().fill(name.en)
  const city = page.getByRole('button', { name: name.en, exact: true })
  await expect.element(city).toBeVisible()
  expect(page.getByText(/^Nothing found/).elements()).toEqual([])
  useExploreFeedStore.setState({ cursors: {} })
  await expect.element(city).not.toBeInTheDocument()
})

test('for a part of a word, the search suggests only cities with posts', async () => {
  await renderTab()
  await expect.poll(() => tiles().length).toBeGreaterThan(5)
  await page.getByRole('button', { name: /^Search/ }).click()
  await field().fill('an')
  const heading = page.getByRole('heading', { name: 'Narrow it down' })
  await expect.element(heading).toBeVisible()
  const suggested = [...heading.element().closest('section')!.querySelectorAll('button')].map(({ textContent }) => textContent)
  const withPosts = new Set(cachedPosts(useExploreFeedStore.getState().blocks![0]!.ids).map(({ author }) => author.cityId))
  const names = allCities().flatMap(({ id, name }) => (withPosts.has(id) ? name.en : []))
  expect(suggested.filter((name) => !names.includes(name!))).toEqual([])
})

test('filters change the feed at once, and can be reset', async () => {
  await renderTab()
  await expect.poll(() => tiles().length).toBeGreaterThan(5)
  await page.getByRole('button', { name: 'Explore settings' }).click()
  await page.getByRole('tab', { name: 'Women' }).click()
  await expect.element(page.getByText('1 active filter')).toBeVisible()
  const isShown = ({ gender }: Person) => gender === 'w'
  const women = () => cachedPosts(useExploreFeedStore.getState().blocks![0]!.ids).filter(({ author }) => isShown(author)).length
  // The feed is still growing.
  await expect.poll(() => Number.parseInt(page.getByText(/^\d+ posts so far$/).element().textContent!, 10) - women()).toBe(0)
  await page.getByRole('button', { name: 'Reset' }).click()
  await expect.element(page.getByText('No changes')).toBeVisible()
})

test('“open tables” counts ludo tables with a free seat that still exist, and a tap leads to them', async () => {
  const [reza, mina] = [7, 8].map((id) => ({ user: { id } }))
  const data = [
    { id: 1, game: 'monch2', state: 'open', players: [reza] },
    { id: 2, game: 'monch2', state: 'started', match_id: 5, players: [reza, mina] },
    { id: 3, game: 'chess', state: 'open', players: [mina] },
  ]
  await script('trouble', { on: 'GET /games/rooms', status: 200, body: { data }, times: 99 })
  useGamesHub.setState({ rooms: ['1', '4'].map((id) => ({ id, game: 'monch2', players: [{ ...EMPTY_PERSON, id: 7 }] })) })
  await renderTab()
  await page.getByRole('button', { name: /1 open table/ }).click()
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /Ludo Duel/ })
    .click()
  await expect.element(page.getByText('/ludo/lobby')).toHaveAttribute('data-search', '?again=1&seats=2')
})
