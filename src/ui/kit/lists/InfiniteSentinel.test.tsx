/*
 * Tests the loading marker at the end of a list with a mocked loader, whose call count shows when
 * a page was requested. One list grows in its own scroll container; the other tests render the
 * marker alone.
 */
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { InfiniteSentinel } from './InfiniteSentinel'
import '#/ui/theme.css'

/** A list in its own scroll container. Its pages load or fail. */
function List({ ask }: { ask: () => Promise<boolean> }) {
  const [rows, setRows] = useState(10)
  const more = async () => {
    const came = await ask()
    if (came) setRows((now) => now + 10)
    return came
  }
  return (
    <div data-testid="box" className="overflow-y-auto" style={{ height: 300 }}>
      {Array.from({ length: rows }, (_, k) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: placeholders are all the same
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
])('the next page is requested near the end of the scroll container, and a failed one again by %s', async (_, again) => {
  // The current call is already counted here, so just the second request fails.
  const ask = vi.fn(async () => ask.mock.calls.length !== 2)
  await render(<List ask={ask} />)
  // Two frames give the observer time to report. Ten rows of 60 px end 300 px below the visible
  // part of the box, farther than the margin of 100.
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)))
  expect(ask).not.toHaveBeenCalled()
  scroll()
  await expect.poll(() => ask.mock.calls.length).toBe(1)
  // Twenty rows are 1200 px and the marker adds to that, so the new page is in place before the
  // next scroll.
  await expect.poll(() => page.getByTestId('box').element().scrollHeight).toBeGreaterThan(1200)
  scroll()
  await expect.poll(() => ask.mock.calls.length).toBe(2)
  await expect.element(retry()).toBeVisible()
  await again()
  await expect.poll(() => ask.mock.calls.length).toBe(3)
})

test('after several pages in a row that add no height, loading continues only after a tap', async () => {
  const ask = vi.fn(async () => true)
  await render(<InfiniteSentinel onMore={ask} />)
  const onward = page.getByRole('button', { name: /Show more|نمایش بیشتر/ })
  // Nothing pushes the marker out of view, so eight requests run on their own before this button
  // appears.
  await expect.element(onward).toBeVisible()
  const callsBefore = ask.mock.calls.length
  await onward.click()
  await expect.poll(() => ask.mock.calls.length).toBeGreaterThan(callsBefore)
})

test('each tap requests a failed page again, without a limit', async () => {
  const ask = vi.fn(async () => false)
  await render(<InfiniteSentinel onMore={ask} />)
  for (let tap = 1; tap <= 10; tap++) {
    // The first request comes from mounting, each later one from a single tap.
    await expect.poll(() => ask.mock.calls.length).toBe(tap)
    await retry().click()
  }
})
