import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { setUserActivity } from '#/ui/navigation/interruptions/whenFree'
import { CurrencySheet } from './CurrencySheet'
import { openStoreSheet } from './storeSheet'
import '#/ui/theme.css'

test.each([
  ['read', ['Go to missions', 'Bazaar', 'Open wallet']],
  ['play', ['Close']],
] as const)('the sheet of a balance offers ways to get more, but not during a match: %s', async (activity, offers) => {
  setLocale('en')
  setUserActivity(activity)
  openStoreSheet('coin')
  await render(<CurrencySheet />, { wrapper: MemoryRouter })
  const sheet = page.getByRole('dialog')
  await expect.element(sheet.getByRole('button', { name: offers[0] })).toBeVisible()
  expect(
    sheet
      .getByRole('button')
      .elements()
      .map((button) => button.textContent),
  ).toEqual(offers)
})
