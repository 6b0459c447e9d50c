/*
 * Checks pull-to-refresh with simulated touches on a scrolling feed. `showFeed` renders the feed
 * and returns it with the indicator, whose classes and style properties reveal the state of the
 * gesture. The tests cover the distance needed, the course of a refresh, and touches that must not
 * pull.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import { swipe, touch } from '../taps/finger.testing'
import { PullRefresh } from './PullRefresh'

/**
 * The sticky header pushes the indicator down. The fixed element lies over the page but is inside
 * the feed, so its touches bubble there.
 */
async function showFeed(onRefresh: () => unknown) {
  const { container } = await render(
    <div data-testid="feed" style={{ position: 'relative', height: 500, overflowY: 'auto' }}>
      <PullRefresh onRefresh={onRefresh} />
      <header style={{ position: 'sticky', top: 0, height: 40 }}>Feed</header>
      <div style={{ height: 2000 }}>posts</div>
      <div style={{ position: 'fixed', inset: '600px 0 0' }}>over it</div>
    </div>,
  )
  const feed = page.getByTestId('feed').element() as HTMLElement
  const indicator = container.querySelector<HTMLElement>('.pull')!
  return { feed, indicator, is: (state: string) => indicator.classList.contains(`is-${state}`) }
}

// 90 px is just too short and 100 px is enough, but only if the feed is at its top.
test.for([
  { by: 90, from: 0, refreshes: 0 },
  { by: 100, from: 0, refreshes: 1 },
  { by: 100, from: 30, refreshes: 0 },
])('a pull of $by px, starting at a scroll position of $from, refreshes $refreshes times', async ({ by, from, refreshes }) => {
  const onRefresh = vi.fn()
  const { feed } = await showFeed(onRefresh)
  feed.scrollTop = from
  // The event reaches the window after the feed.
  const lifted = new Promise((resolve) => addEventListener('touchend', resolve, { once: true }))
  await swipe(feed, by, 60)
  await lifted
  expect(onRefresh).toHaveBeenCalledTimes(refreshes)
})

test('the indicator is below the header, and spins for a minimum time even if the refresh fails at once', async () => {
  // If the refresh never ran, the measured time would be `NaN` and the comparison below would
  // fail.
  let released = Number.NaN
  const { feed, indicator, is } = await showFeed(() => {
    released = performance.now()
    throw new Error('offline')
  })
  // Observes each change of class, because polling could miss a short `done` state. Only the first
  // `resolve` counts.
  const spun = new Promise<number>((resolve) =>
    new MutationObserver(() => is('done') && resolve(performance.now() - released)).observe(indicator, { attributeFilter: ['class'] }),
  )
  const finger = await touch(feed)
  await finger.move(0, 60)
  await finger.move(0, 120)
  await expect.poll(() => is('armed')).toBe(true)
  // The header is 40 px high, and the indicator must be more than 14 px below it.
  expect(Number.parseFloat(indicator.style.getPropertyValue('--kv-pull-y'))).toBeGreaterThan(40 + 14)
  await finger.lift()
  expect(await spun).toBeGreaterThan(600)
  await expect.poll(() => is('busy') || is('done')).toBe(false)
  expect(indicator.style.getPropertyValue('--kv-pull-p')).toBe('0.000')
})

test('a horizontal swipe doesn’t pull, and neither does a touch on an element above the page', async () => {
  const { feed, indicator } = await showFeed(vi.fn())
  const pulled = () => indicator.style.getPropertyValue('--kv-pull-p')
  const finger = await touch(feed)
  // The first move is mostly horizontal and settles the direction. The second goes further down
  // than sideways, but must not start a pull.
  await finger.move(40, 10)
  await finger.move(80, 120)
  expect(pulled()).toBe('0.000')
  await finger.lift()
  const other = await touch(page.getByText('over it').element())
  // A pull this long on the feed itself would refresh.
  await other.move(0, 50)
  await other.move(0, 100)
  expect(pulled()).toBe('0.000')
  await other.lift()
})
