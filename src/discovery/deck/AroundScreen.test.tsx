import { MemoryRouter } from 'react-router'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setPerfMode } from '#/core/device/perfMode'
import { storeTokens } from '#/core/net/tokens'
import { useLikesStore } from '#/people/likesStore'
import { usePassesStore } from '#/people/passesStore'
import { useAdsConfigStore } from '#/rewards/ads/adsConfigStore'
import { useWalletStore } from '#/rewards/walletStore'
import { setLocale } from '#/ui/i18n/locale'
import { touch } from '#/ui/kit/finger.testing'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { AroundScreen } from './AroundScreen'
import { useDiscoveryStore } from './discoveryStore'
import '#/ui/theme.css'

const { signIn, script } = claimStandIn({ town: true })

async function open(): Promise<void> {
  await render(
    <MemoryRouter>
      <div style={{ position: 'fixed', inset: 0 }}>
        <AroundScreen active />
      </div>
    </MemoryRouter>,
  )
}
const top = () => document.querySelector<HTMLElement>('[data-depth="0"][data-kind="person"]')
const name = () => top()?.querySelector('.card-name')?.textContent ?? null
const card = async () => {
  await vi.waitFor(() => expect(name()).toBeTruthy())
  return top()!
}
const next = (before: string | null) => vi.waitFor(() => expect([before, null]).not.toContain(name()))

type Points = readonly [x: number, y: number, at: number][]
/** A stroke from the middle of the card, point by point, with the time of each in ms; or `atOnce`, as a page hears of it that was busy. */
async function stroke(points: Points, liftAt: number, atOnce: boolean): Promise<void> {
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
  // The map has tests of its own. Without it a drawing stands there.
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
  [', on a busy phone too', true],
])('what a finger decides%s', async (_, atOnce) => {
  await open()
  for (const [what, points, liftAt, decided] of strokes) {
    await card()
    const before = name()
    const counts = () => [useLikesStore.getState().ids.length, usePassesStore.getState().people.length]
    const [likes, passes] = counts() as [number, number]
    await stroke(points, liftAt, atOnce)
    if (decided) await next(before)
    else await vi.waitFor(() => expect(top()!.getAnimations()).toEqual([]))
    expect([...counts(), name() === before], what).toEqual([
      likes + Number(decided === 'like'),
      passes + Number(decided === 'pass'),
      !decided,
    ])
  }
})

test('a quick hand takes the next card while the last one still leaves', async () => {
  await open()
  const lies = await card()
  const first = name()
  // Where it lies, and not where it has flown meanwhile.
  const place = lies.getBoundingClientRect()
  const before = usePassesStore.getState().people.length
  const finger = await touch(lies)
  await finger.move(-150, 0, finger.at + 60)
  // The page may draw nothing between the two.
  const [, other] = await Promise.all([finger.lift(finger.at + 60), touch(place, finger.at + 120)])
  await next(first)
  const second = name()
  await other.move(-60, 0, other.at + 280)
  await other.move(-150, 0, other.at + 340)
  await other.lift(other.at + 340)
  await next(second)
  expect(usePassesStore.getState().people.length).toBe(before + 2)
})

test('ten cards, then the wait for the next ones; a pack brings more', async () => {
  await open()
  const pass = page.getByRole('button', { name: 'Pass' })
  for (let left = 10; left > 0; left--) {
    await card()
    const before = name()
    await pass.click()
    if (left > 1) await next(before)
  }
  await expect.element(page.getByRole('heading', { name: 'That set is done' })).toBeVisible()
  expect(useWalletStore.getState().used).toBe(10)
  await page.getByRole('button', { name: /Pay 90 gems/ }).click()
  await card()
})

test('without a connection it says so, and deals when asked again', async () => {
  await script('trouble', { on: 'GET /around', status: 503 })
  await open()
  await page.getByRole('button', { name: 'Try again' }).click()
  await card()
})

test('who has seen a whole city is led to another one, and offered nobody whom there is not', async () => {
  useWalletStore.setState({ gold: true })
  useDiscoveryStore.getState().setScope({ mode: 'city', cityId: 'tehran' })
  onTestFinished(() => useDiscoveryStore.getState().setScope({ mode: 'country' }))
  await script('trouble', { on: 'GET /around', status: 200, body: { data: [], meta: { empty: { reason: 'other', wider: 0 } } } })
  await open()
  await expect.element(page.getByRole('heading', { name: 'No more cards' })).toBeVisible()
  expect(page.getByRole('button', { name: 'Show from the start' }).query()).toBeNull()
  await page.getByRole('button', { name: 'Change city' }).click()
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /^Across Iran/ })
    .click()
  await card()
})

test('before there is an account, sample people are dealt, and after them the way in', async () => {
  await storeTokens(null)
  useWalletStore.setState({ gold: true })
  let early = ''
  const eye = new MutationObserver(() => {
    early += document.querySelector('.dealing')?.textContent ?? ''
  })
  eye.observe(document.body, { childList: true, subtree: true })
  await open()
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

test('who is taken back while an advertisement leaves covers the next card again', async () => {
  useWalletStore.setState({ gold: true })
  useAdsConfigStore.setState({ doc: { slots: { 'around.deck': { enabled: true, chain: ['house'] } } } })
  await open()
  const pass = page.getByRole('button', { name: 'Pass' })
  let last: string | null = null
  for (let k = 0; k < 3; k++) {
    await card()
    last = name()
    await pass.click()
    await vi.waitFor(() => expect(name()).not.toBe(last))
  }
  await vi.waitFor(() => expect(document.querySelector('[data-depth="0"][data-kind="ad"]')).toBeTruthy())
  // In one moment: the advertisement is still on its way.
  const undo = page.getByRole('button', { name: 'Undo' }).element() as HTMLElement
  ;(pass.element() as HTMLElement).click()
  undo.click()
  await vi.waitFor(() => expect(name()).toBe(last))
  const below = document.querySelector<HTMLElement>('[data-depth="1"]')!
  expect([below.style.transform, below.querySelector<HTMLElement>('.card-veil')!.style.opacity]).toEqual(['', ''])
})
