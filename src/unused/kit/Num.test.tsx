/*
 * Checks by rendering that numbers get Persian digits, while `latin` numbers and strings appear as
 * given.
 */
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-react'
import { Num } from './Num'

test.for([
  { value: 1234567, shown: '۱٬۲۳۴٬۵۶۷' },
  { value: 1234567, latin: true, shown: '1234567' },
  { value: '12', shown: '12' },
])('Num shows $shown', async ({ shown, ...props }) => {
  const { container } = await render(<Num {...props} />)
  expect(container.textContent).toBe(shown)
})
