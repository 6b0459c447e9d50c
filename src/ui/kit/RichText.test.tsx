/*
 * Checks the markup that RichText makes of line breaks and double asterisks, and how it hands
 * pieces of text to `inline`.
 */
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-react'
import { RichText } from './RichText'

// In the last case the bold is never closed: it ends with its line.
test.for([
  ['a\nb', 'a<br>b'],
  ['**x** y', '<strong>x</strong> y'],
  ['a **b\nc', 'a <strong>b</strong><br>c'],
])('%j', async ([text, drawn]) => {
  const { container } = await render(<RichText text={text!} />)
  expect(container.innerHTML.replace(/ class="[^"]*"/g, '')).toBe(drawn)
})

test('draws each piece with the given function, never one across a bold border', async () => {
  const { container } = await render(<RichText text="go **to @a** now" inline={(piece) => `[${piece}]`} />)
  expect(container.textContent).toBe('[go ][to @a][ now]')
})
