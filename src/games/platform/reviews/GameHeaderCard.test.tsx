import { MemoryRouter } from 'react-router'
import { beforeEach, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { claimStandIn } from '../../../../dev/server/claimStandIn'
import { GameHeaderCard } from './GameHeaderCard'
import '#/ui/theme.css'

const { signIn, script } = claimStandIn()
const chip = page.getByRole('button', { name: 'Football: game page' })
const stars = (n: number) => page.getByRole('button', { name: `${n} stars` })

beforeEach(async () => {
  setLocale('en')
  await loadTexts()
  await script('endTroubles')
  await signIn()
})

async function openCard(): Promise<void> {
  await render(<GameHeaderCard game="football" />, { wrapper: MemoryRouter })
  await chip.click()
}

test('users who haven’t played the game can’t rate it', async () => {
  await openCard()
  await expect.element(page.getByText('Play once to rate it')).toBeVisible()
  await expect.element(stars(4)).toBeDisabled()
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

test('stars that couldn’t be saved are reset', async () => {
  const reviews = { data: [], summary: { avg: 4.1, count: 12 }, mine: { stars: 3, body: null }, can_rate: true }
  await script('trouble', { on: 'GET /games/:game/reviews', status: 200, body: reviews })
  await openCard()
  await expect.element(stars(3)).toHaveAttribute('aria-pressed', 'true')
  await script('trouble', { on: 'PUT /games/:game/review', status: 503, times: 3 })
  await script('trouble', { on: 'GET /games/:game/reviews', status: 503 })
  await stars(5).click()
  await expect.element(stars(3)).toHaveAttribute('aria-pressed', 'true')
})

test('changing the stars keeps the text', async () => {
  const [before, after] = [3, 5].map((given) => ({ stars: given, body: 'Quick and fun' }))
  const reviews = { data: [], summary: { avg: 4.1, count: 12 }, mine: before, can_rate: true }
  // The previous test's card may still send requests.
  await script('trouble', { on: 'GET /games/:game/reviews', status: 200, body: reviews, times: 9 })
  await script('trouble', { on: 'PUT /games/:game/review', status: 200, body: { data: after, summary: { avg: 4.3, count: 12 } } })
  await openCard()
  await stars(5).click()
  await expect.element(page.getByRole('dialog').getByText('4.3')).toBeVisible()
  await expect.element(stars(5)).toHaveAttribute('aria-pressed', 'true')
  await page.getByRole('button', { name: 'Edit' }).click()
  await expect.element(page.getByRole('textbox')).toHaveValue('Quick and fun')
})
