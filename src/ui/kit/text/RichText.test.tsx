import { expect, test } from 'vitest'
import { render } from 'vitest-browser-react'
import { RichText } from './RichText'

test.for([
  ['a\nb', 'a<br>b'],
  ['**x** y', '<strong>x</strong> y'],
  ['a **b\nc', 'a <strong>b</strong><br>c'],
])('%j', async ([text, drawn]) => {
  const { container } = await render(<RichText text={text!} />)
  expect(container.innerHTML.replace(/ class="[^"]*"/g, '')).toBe(drawn)
})

test('each piece is passed to `inline`, and no piece crosses the border of a bold part', async () => {
  const { container } = await render(<RichText text="go **to @a** now" inline={(piece) => `[${piece}]`} />)
  expect(container.textContent).toBe('[go ][to @a][ now]')
})
