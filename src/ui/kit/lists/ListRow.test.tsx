/*
 * Renders rows with the real styles and clicks them in the browser, to check which part of a row
 * reacts and what it shows. The touch area depends on the stylesheet, since a pseudo-element of
 * the button is stretched over the row, so the clicks near the edges need the theme import.
 */
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import { Button } from '../buttons/Button'
import { ListGroup } from './ListGroup'
import { ListRow } from './ListRow'

function Quiet() {
  const [on, setOn] = useState(false)
  return <ListRow icon="☾" title="Quiet nights" value="9 to 7" checked={on} onChange={setOn} />
}

test('a tap anywhere on a row with a switch toggles it', async () => {
  const { container } = await render(<Quiet />)
  const row = page.getByRole('switch', { name: 'Quiet nights' })
  await expect.element(row).toHaveAccessibleDescription('9 to 7')
  // Six pixels from either edge is outside the title, so the click reaches the row's button only
  // because its touch area covers the whole row.
  const { left, right, top } = container.firstElementChild!.getBoundingClientRect()
  for (const [x, on] of [
    [left + 6, true],
    [right - 6, false],
  ] as const) {
    ;(document.elementFromPoint(x, top + 20) as HTMLElement).click()
    await expect.element(row).toHaveAttribute('aria-checked', String(on))
  }
})

test('a button in a row has its own action, and a tap on the rest opens the row', async () => {
  const open = vi.fn()
  const follow = vi.fn()
  await render(
    <ListGroup title="People">
      <ListRow title="Sara" onClick={open} trailing={<Button onClick={follow}>Follow</Button>} />
    </ListGroup>,
  )
  // The trailing button lies above the row's touch area and isn't nested in the row's own button,
  // so its click doesn't reach `open`.
  await userEvent.click(page.getByRole('button', { name: 'Follow' }))
  expect([open.mock.calls.length, follow.mock.calls.length]).toEqual([0, 1])
  await userEvent.click(page.getByRole('button', { name: 'Sara' }))
  expect([open.mock.calls.length, follow.mock.calls.length]).toEqual([1, 1])
})

test.for([
  {
    row: <ListRow key="" title="Security" badge="No password" value="Good" onClick={() => {}} />,
    text: 'SecurityNo password',
    chevron: true,
  },
  { row: <ListRow key="" title="Version" value="4.2" />, text: 'Version4.2', chevron: false },
  { row: <ListRow key="" title="City" chevron={false} onClick={() => {}} />, text: 'City', chevron: false },
])('shows $text', async ({ row, text, chevron }) => {
  const { container } = await render(row)
  // A badge replaces the value, so "Good" is missing from the first text. These rows have no icon,
  // so an svg can only be the chevron.
  expect([container.textContent, !!container.querySelector('svg')]).toEqual([text, chevron])
})
