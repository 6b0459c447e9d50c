import { expect, test } from 'vitest'
import { render } from 'vitest-browser-react'
import { type Locale, setLocale } from '#/core/i18n/locale'
import { SlidingNumber } from './SlidingNumber'

test.each([
  ['fa', 1234567, '۱٬۲۳۴٬۵۶۷'],
  ['en', 1234567, '1,234,567'],
  ['en', -5, '0'],
  ['en', 9.6, '10'],
] as [Locale, number, string][])('in %s, %d is read aloud and shown as %s', async (locale, value, text) => {
  setLocale(locale)
  const { container } = await render(<SlidingNumber value={value} />)
  for (const column of container.querySelectorAll('.number-column')) column.remove()
  const [read, ...shown] = container.firstElementChild!.children
  expect(read!.textContent).toBe(text)
  expect(shown.map((digit) => digit.textContent).join('')).toBe(text)
})
