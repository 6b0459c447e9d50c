/*
 * Renders a controlled `TextArea` in a real browser and measures its box while the text gets
 * longer, since the height comes from layout.
 */
import { useState } from 'react'
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import { TextArea } from './TextArea'

function About() {
  const [text, setText] = useState('')
  return <TextArea label="About you" rows={2} maxRows={5} value={text} onChange={(event) => setText(event.target.value)} />
}

test('grows with its text, and scrolls once it has its maximum height', async () => {
  await render(<About />)
  const field = page.getByRole('textbox', { name: 'About you' })
  const height = () => field.element().getBoundingClientRect().height
  const heights: number[] = []
  for (const lines of [1, 2, 4, 9]) {
    await userEvent.fill(field, Array(lines).fill('line').join('\n'))
    heights.push(height())
  }
  const [one, two, four, nine] = heights as [number, number, number, number]
  // `rows={2}` sets the minimum height, so one line is as tall as two. Nine lines stop at
  // `maxRows={5}`, and the rest has to scroll.
  expect(two).toBe(one)
  expect(four).toBeGreaterThan(two)
  expect(nine).toBeGreaterThan(four)
  expect(field.element().scrollHeight).toBeGreaterThan(nine)
})
