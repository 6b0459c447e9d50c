import { useRef } from 'react'
import { MemoryRouter } from 'react-router'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { useQuickStartStore } from '#/account/quickStartStore'
import { setPerfMode } from '#/core/device/perfMode'
import { setLocale } from '#/core/i18n/locale'
import { storeTokens } from '#/core/session/tokens'
import { useLikesStore } from '#/people/likesStore'
import { usePassesStore } from '#/people/passesStore'
import { PersonSheet } from '#/profile/people/PersonSheet'
import { useAdsConfigStore } from '#/rewards/ads/adsConfigStore'
import { syncWallet, useWalletStore } from '#/rewards/walletStore'
import { useImpression } from '#/ui/kit/scrolling/useImpression'
import { touch } from '#/ui/kit/taps/finger.testing'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { AroundScreen } from './AroundScreen'
import { useDiscoveryStore } from './discoveryStore'
import { flushProfileViews } from './profileViewBeacon'
import '#/ui/theme.css'
import { pressAtOnce } from '#/ui/kit/taps/pressAtOnce.testing'

const { signIn, script } = claimStandIn({ town: true })

async function renderScreen(): Promise<void> {
  await render(
    <MemoryRouter>
      <div style={{ position: 'fixed', inset: 0 }}>
        <AroundScreen active />
      </div>
    </MemoryRouter>,
  )
}
/** Says when it was shown for twice as long as a card needs to count as seen. */
function Beside({ onShown }: { onShown: () => void }) {
  const box = useRef<HTMLDivElement>(null)
  useImpression(box, 'beside', onShown, 2000)
  return <div ref={box} style={{ position: 'fixed', left: 0, top: 0, width: 9, height: 9 }} />
}
const top = () => document.querySelector<HTMLElement>('[data-depth="0"][data-kind="person"]')
const name = () => top()?.querySelector('.card-name')?.textContent ?? null
const card = async () => {
  await vi.waitFor(() => expect(name()).toBeTruthy())
  return top()!
}
const waitForNextCard = (before: string | null) => vi.waitFor(() => expect([before, null]).not.toContain(name()))

type Points = readonly [x: number, y: number, at: number][]
/**
 * Swipes from the middle of the card, point by point, with the time of each in ms. `atOnce`: all events arrive together, as on a busy page.
 */
async function swipeCard(points: Points, liftAt: number, atOnce: boolean): Promise<void> {
  const lies = await card()
  const lifted = vi.fn()
  addEventListener('pointerup', lifted, { once: true })
  const finger = await touch(lies)
  const sent: Promise<unknown>[] = []
  for (const [x, y, at] of points) {
    sent.push(finger.move(x, y, finger.at + at))
    if (!atOnce) await sent.at(-1)
  }
  await Promise.all([...sent, finger.lift(finger.at + liftAt)])
  await vi.waitFor(() => expect(lifted).toHaveBeenCalled())
}

beforeEach(async () => {
  setLocale('en')
  setPerfMode('lite')
  // The map has its own tests. Without a canvas context, a drawing replaces it.
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null)
  await signIn()
  useWalletStore.setState({ gold: false, diamonds: 135 })
})

type Stroke = [what: string, points: Points, liftAt: number, decided: 'like' | 'pass' | null]
const strokes: Stroke[] = [
  [
    'slowly past the mark: a like',
    [
      [60, 0, 200],
      [115, 0, 900],
    ],
    1100,
    'like',
  ],
  [
    'slowly, but not far enough',
    [
      [60, 0, 200],
      [100, 0, 900],
    ],
    1100,
    null,
  ],
  [
    'a short flick',
    [
      [20, 0, 10],
      [50, 0, 40],
    ],
    45,
    'like',
  ],
  [
    'a flick that has come to rest',
    [
      [20, 0, 10],
      [50, 0, 40],
    ],
    200,
    null,
  ],
  [
    'to the left: a pass',
    [
      [-60, 0, 200],
      [-115, 0, 900],
    ],
    1100,
    'pass',
  ],
  [
    'far to the left, then thrown right',
    [
      [-150, 0, 500],
      [-90, 0, 540],
    ],
    545,
    'like',
  ],
  [
    'there and back',
    [
      [130, 0, 400],
      [50, 0, 900],
    ],
    1100,
    null,
  ],
  ['down', [[0, 150, 500]], 700, null],
]

test.each([
  ['', false],
  [', even on a busy phone', true],
])('distance, direction and speed of a swipe determine the decision%s', async (_, atOnce) => {
  await renderScreen()
  for (const [what, points, liftAt, decided] of strokes) {
    await card()
    const before = name()
    const counts = () => [useLikesStore.getState().ids.length, usePassesStore.getState().people.length]
    const [likes, passes] = counts() as [number, number]
    await swipeCard(points, liftAt, atOnce)
    if (decided) await waitForNextCard(before)
    else await vi.waitFor(() => expect(top()!.getAnimations()).toEqual([]))
    expect([...counts(), name() === before], what).toEqual([
      likes + Number(decided === 'like'),
      passes + Number(decided === 'pass'),
      !decided,
    ])
  }
})

test('the next card can be swiped while the last one is still leaving', async () => {
  await renderScreen()
  const lies = await card()
  const first = name()
  // The card's position at rest, because it flies away during the test.
  const place = lies.getBoundingClientRect()
  const before = usePassesStore.getState().people.length
  const finger = await touch(lies)
  await finger.move(-150, 0, finger.at + 60)
  // The page may not render between these two.
  const [, other] = await Promise.all([finger.lift(finger.at + 60), touch(place, finger.at + 120)])
  await waitForNextCard(first)
  const second = name()
  await other.move(-60, 0, other.at + 280)
  await other.move(-150, 0, other.at + 340)
  await other.lift(other.at + 340)
  await waitForNextCard(second)
  expect(usePassesStore.getState().people.length).toBe(before + 2)
})

test('after ten cards the user waits for more, or buys a pack', async () => {
  await renderScreen()
  const pass = page.getByRole('button', { name: 'Pass' })
  for (let left = 10; left > 0; left--) {
    await card()
    const before = name()
    await pass.click()
    if (left > 1) await waitForNextCard(before)
  }
  await expect.element(page.getByRole('heading', { name: 'That set is done' })).toBeVisible()
  expect(useWalletStore.getState().used).toBe(10)
  await page.getByRole('button', { name: /Pay 90 gems/ }).click()
  await card()
})

test('a like in the person’s sheet spends their card, and undo takes it back', async () => {
  await renderScreen()
  await render(<PersonSheet />, { wrapper: MemoryRouter })
  const lies = await card()
  const before = name()
  const likes = useLikesStore.getState().ids
  lies.click()
  await page.getByRole('dialog').getByRole('button', { name: 'Like', exact: true }).click()
  await waitForNextCard(before)
  expect([useWalletStore.getState().used, useLikesStore.getState().ids.length]).toEqual([1, likes.length + 1])
  // Only gold members can undo.
  useWalletStore.setState({ gold: true })
  await page.getByRole('button', { name: 'Undo' }).click()
  await vi.waitFor(() => expect(name()).toBe(before))
  expect(useLikesStore.getState().ids).toEqual(likes)
})

test('offline, the deck shows an error, and loads when the user retries', async () => {
  await script('trouble', { on: 'GET /around', status: 503 })
  await renderScreen()
  await pressAtOnce(page.getByRole('button', { name: 'Try again' }))
  await card()
})

test('a user who has seen everyone in a city can change it, and isn’t offered cards that don’t exist', async () => {
  useWalletStore.setState({ gold: true })
  useDiscoveryStore.getState().setScope({ mode: 'city', cityId: 'tehran' })
  onTestFinished(() => useDiscoveryStore.getState().setScope({ mode: 'country' }))
  await script('trouble', { on: 'GET /around', status: 200, body: { data: [], meta: { empty: { reason: 'other', wider: 0 } } } })
  await renderScreen()
  await expect.element(page.getByRole('heading', { name: 'No cards right now' })).toBeVisible()
  expect(page.getByRole('button', { name: 'Show from the start' }).query()).toBeNull()
  await page.getByRole('button', { name: 'Change city' }).click()
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /^Across Iran/ })
    .click()
  await card()
})

test('somebody new appears while the user waits for cards, also after a failed request', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  onTestFinished(() => void vi.useRealTimers())
  await script('trouble', { on: 'GET /around', status: 200, body: { data: [], meta: { empty: { reason: 'other', wider: 0 } } } })
  await renderScreen()
  await expect.element(page.getByRole('heading', { name: 'No cards right now' })).toBeVisible()
  await script('trouble', { on: 'GET /around', status: 503 })
  await vi.waitFor(() => {
    vi.advanceTimersByTime(30_000)
    expect(name()).toBeTruthy()
  })
})

test('without an account, the user sees sample people, and then a sign-in button', async () => {
  await storeTokens(null)
  useWalletStore.setState({ gold: true })
  let early = ''
  const eye = new MutationObserver(() => {
    early += document.querySelector('.dealing')?.textContent ?? ''
  })
  eye.observe(document.body, { childList: true, subtree: true })
  await renderScreen()
  const like = page.getByRole('button', { name: 'Like', exact: true })
  await card()
  eye.disconnect()
  expect(early).toBe('')
  while (name()) {
    const before = name()
    await like.click()
    await vi.waitFor(() => expect(name()).not.toBe(before))
  }
  await expect.element(page.getByRole('button', { name: 'Sign in to Kivora' })).toBeVisible()
})

test('the first card counts as seen only after the first-run steps', async () => {
  const sent = vi.spyOn(window, 'fetch')
  const views = () => {
    flushProfileViews()
    return sent.mock.calls.filter(([url]) => String(url).endsWith('/views')).length
  }
  await renderScreen()
  const lies = await card()
  const { x, y, width, height } = lies.getBoundingClientRect()
  await expect.poll(() => lies.contains(document.elementFromPoint(x + width / 2, y + height / 2))).toBe(true)
  const shown = vi.fn()
  await render(<Beside onShown={shown} />)
  await expect.poll(() => shown.mock.calls.length).toBe(1)
  views()
  await syncWallet()
  expect(views()).toBe(0)
  useQuickStartStore.getState().dismiss()
  await expect.poll(views).toBe(1)
  sent.mockRestore()
})

test('a card that is taken back while an ad leaves covers the next card again', async () => {
  useWalletStore.setState({ gold: true })
  useAdsConfigStore.setState({ doc: { slots: { 'around.deck': { enabled: true, chain: ['house'] } } } })
  await renderScreen()
  const pass = page.getByRole('button', { name: 'Pass' })
  let last: string | null = null
  for (let k = 0; k < 3; k++) {
    await card()
    last = name()
    await pass.click()
    await vi.waitFor(() => expect(name()).not.toBe(last))
    // Somebody whom the user likes outside the deck isn't one of the three cards before the ad.
    if (!k) useLikesStore.setState(({ ids }) => ({ ids: [...ids, 999_999] }))
  }
  await vi.waitFor(() => expect(document.querySelector('[data-depth="0"][data-kind="ad"]')).toBeTruthy())
  // Both at once, so that the ad is still leaving.
  const undo = page.getByRole('button', { name: 'Undo' }).element() as HTMLElement
  ;(pass.element() as HTMLElement).click()
  undo.click()
  await vi.waitFor(() => expect(name()).toBe(last))
  const below = document.querySelector<HTMLElement>('[data-depth="1"]')!
  expect([below.style.transform, below.querySelector<HTMLElement>('.card-veil')!.style.opacity]).toEqual(['', ''])
})
