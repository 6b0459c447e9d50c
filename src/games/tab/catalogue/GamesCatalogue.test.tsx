import { createMemoryRouter, RouterProvider } from 'react-router'
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { claimStandIn } from '../../../../dev/server/claimStandIn'
import '#/ui/theme.css'
import { GamesCatalogue } from './GamesCatalogue'

const { signIn } = claimStandIn({ town: true })
beforeEach(async () => {
  setLocale('fa')
  document.documentElement.dir = 'rtl'
  await loadTexts()
  await signIn()
})

async function renderCatalogue() {
  const routes = [
    { path: '/games', element: <GamesCatalogue /> },
    { path: '*', element: null },
  ]
  const router = createMemoryRouter(routes, { initialEntries: ['/games'] })
  await render(<RouterProvider router={router} />)
  return router
}

test('the dots follow the posters in right-to-left layouts too', async () => {
  await renderCatalogue()
  const posters = () => [...document.querySelectorAll('.game-poster')]
  await vi.waitFor(() => expect(posters()).toHaveLength(3))
  const dots = () => [...document.querySelector('[data-here]')!.parentElement!.children]
  await vi.waitFor(() => {
    // When the server's order arrives, the carousel starts at the first poster again.
    posters()[1]!.scrollIntoView({ behavior: 'instant', inline: 'center', block: 'nearest' })
    expect(dots().map((dot) => dot.hasAttribute('data-here'))).toEqual([false, true, false])
  })
})

test('the search finds available and upcoming games, is empty each time it opens, and is there when the user comes back', async () => {
  const router = await renderCatalogue()
  const field = page.getByRole('searchbox')
  await page.getByRole('button', { name: 'جستجوی بازی' }).click()
  await field.fill('مافیا')
  await expect.element(page.getByText('مافیا', { exact: true })).toBeVisible()
  await page.getByRole('button', { name: 'بستن' }).click()
  await page.getByRole('button', { name: 'جستجوی بازی' }).click()
  await expect.element(field).toHaveValue('')
  await field.fill('chess')
  await page.getByRole('button', { name: /شطرنج/ }).click()
  expect(router.state.location.pathname).toBe('/games/chess')
  await router.navigate(-1)
  await expect.element(field).toHaveValue('chess')
})
