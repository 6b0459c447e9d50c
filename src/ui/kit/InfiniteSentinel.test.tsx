/*
 * Runs the sentinel in a real browser, since it relies on layout and scrolling, and counts how
 * often it asks for a page. One test scrolls a list in its own box; the other two render the
 * sentinel alone, where no page moves it.
 */
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { InfiniteSentinel } from './InfiniteSentinel'
import '#/ui/theme.css'

/** A list in a box of its own, whose pages come or fail. */
function List({ ask }: { ask: () => Promise<boolean> }) {
  // Ten rows of 60 px make 600 px in a box of 300. The end starts 300 px below the edge, outside
  // the margin of 100.
  const [rows, setRows] = useState(10)
  const more = async () => {
    const came = await ask()
    if (came) setRows((now) => now + 10)
    // The sentinel needs this answer: false makes it show the retry button.
    return came
  }
  return (
    <div data-testid="box" className="overflow-y-auto" style={{ height: 300 }}>
      {Array.from({ length: rows }, (_, k) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they only take room
        <div key={k} style={{ height: 60 }} />
      ))}
      <InfiniteSentinel margin={100} onMore={more} />
    </div>
  )
}
const retry = () => page.getByRole('button', { name: /again|دوباره/ })
const scroll = () => page.getByTestId('box').element().scrollTo({ top: 99_999 })

test.each([
  ['a tap', () => retry().click()],
  ['the network', () => dispatchEvent(new Event('online'))],
])('a page is asked for near the end of its own box; one that failed, once more by %s', async (_, again) => {
  // The mock records a call before it runs it, so the length is already 2 during the second call,
  // and that one alone fails.
  const ask = vi.fn(async () => ask.mock.calls.length !== 2)
  await render(<List ask={ask} />)
  // Two frames give the observer time for its first report; without them the next check would pass
  // too early.
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)))
  expect(ask).not.toHaveBeenCalled()
  scroll()
  await expect.poll(() => ask.mock.calls.length).toBe(1)
  // Twenty rows are 1200 px and the sentinel adds its own height. Scrolling before they are there
  // would stop at the old end.
  await expect.poll(() => page.getByTestId('box').element().scrollHeight).toBeGreaterThan(1200)
  scroll()
  await expect.poll(() => ask.mock.calls.length).toBe(2)
  await expect.element(retry()).toBeVisible()
  await again()
  await expect.poll(() => ask.mock.calls.length).toBe(3)
})

test('pages that bring nothing follow each other for a while, and then go on by a tap', async () => {
  const ask = vi.fn(async () => true)
  await render(<InfiniteSentinel onMore={ask} />)
  const onward = page.getByRole('button', { name: /Show more|نمایش بیشتر/ })
  await expect.element(onward).toBeVisible()
  // Read once the button shows, when asking has paused. A tap may start several pages, hence only
  // "greater than" below.
  const asked = ask.mock.calls.length
  await onward.click()
  await expect.poll(() => ask.mock.calls.length).toBeGreaterThan(asked)
})

// Ten taps are more than the eight pages that may follow each other, so this fails if failed pages
// count towards that limit.
test('a page that fails is asked for with every tap, however many there were', async () => {
  const ask = vi.fn(async () => false)
  await render(<InfiniteSentinel onMore={ask} />)
  for (let tap = 1; tap <= 10; tap++) {
    await expect.poll(() => ask.mock.calls.length).toBe(tap)
    await retry().click()
  }
})
