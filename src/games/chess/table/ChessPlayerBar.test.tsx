/*
 * Checks in a right-to-left page that the clock takes its direction from its own text, and that
 * digits without letters, even Persian ones, read left to right.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { ChessPlayerBar } from './ChessPlayerBar'

test.each([
  ['۲۳ ساعت', 'rtl'],
  ['23 hours', 'ltr'],
  ['۹:۵۸', 'ltr'],
])('the clock shows "%s" in the direction of its text', async (clock, direction) => {
  await render(
    <div dir="rtl">
      <ChessPlayerBar p={{ name: 'Mina', color: 'w', here: true, taken: [], lead: 0 }} clock={clock} />
    </div>,
  )
  expect(getComputedStyle(page.getByText(clock).element()).direction).toBe(direction)
})
