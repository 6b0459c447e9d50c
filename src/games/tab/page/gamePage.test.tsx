/*
 * Tests the page of a single game in a real browser against a scripted server: reading, marking,
 * hiding, writing and reporting reviews, and what is shown when loading fails, when there is no
 * account or when the game is unknown. Each test begins signed in, with English texts, since
 * elements are found by their English labels. Answers scripted with `trouble` have to be set
 * before the step that sends the request.
 */
import { createMemoryRouter, RouterProvider } from 'react-router'
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { storeTokens } from '#/core/session/tokens'
import { useWalletStore } from '#/rewards/walletStore'
import { pressAtOnce } from '#/ui/kit/taps/pressAtOnce.testing'
import { claimStandIn } from '../../../../dev/server/claimStandIn'
import '#/ui/theme.css'
import { GamePage } from './GamePage'

const { signIn, script } = claimStandIn({ town: true })
beforeEach(async () => {
  setLocale('en')
  await loadTexts()
  await signIn()
})

/**
 * The game comes from the prop. The catch-all route only provides a router for the page, so the
 * path has no influence.
 */
async function renderPage(id: string): Promise<void> {
  const router = createMemoryRouter([{ path: '*', element: <GamePage id={id} /> }])
  await render(<RouterProvider router={router} />)
}
const button = (name: string | RegExp) => page.getByRole('button', { name })

test('more reviews can be loaded, marked as helpful and hidden', async () => {
  await renderPage('chess')
  const reviews = page.getByRole('article')
  // Waiting for exactly six articles makes sure that the first page is complete, so that a higher
  // count afterwards can only come from the button.
  await vi.waitFor(() => expect(reviews.elements()).toHaveLength(6))
  await button('More reviews').click()
  await vi.waitFor(() => expect(reviews.elements().length).toBeGreaterThan(6))

  // The label is matched by its beginning, because the button's text also contains the number of
  // votes when there are some.
  const helpful = reviews.nth(1).getByRole('button', { name: /^Helpful/ })
  await helpful.click()
  await expect.element(helpful).toHaveAttribute('aria-pressed', 'true')

  // The text is kept before blocking, because `reviews.first()` is looked up anew each time and
  // finds a different review once this one is gone.
  const unwanted = reviews.first().element().textContent
  await reviews.first().getByRole('button', { name: 'Review options' }).click()
  await button(/^Block /).click()
  await vi.waitFor(() => expect(reviews.elements().map(({ textContent }) => textContent)).not.toContain(unwanted))
})

test('a first review shows how close it is to its coins, and earns them', async () => {
  // Six ratings of 5 and four of 4 make 46 stars, and 46 / 10 is the average of 4.6.
  const summary = { avg: 4.6, count: 10, written: 2, bars: { 5: 6, 4: 4 } }
  const reward = { coins: 20, paid: false, min: 10 }
  await script('trouble', { on: 'GET /games/:game/reviews', status: 200, body: { data: [], summary, can_rate: true, reward } })
  await renderPage('chess')
  await button('4 stars').click()
  const dialog = page.getByRole('dialog')
  // These are 7 characters, below the minimum of 10. The next text has 21 and passes it.
  await dialog.getByRole('textbox').fill('So calm')
  await expect.element(dialog.getByText('At least 10 characters for the reward')).toBeVisible()
  await dialog.getByRole('textbox').fill('So calm, and so cruel')
  await expect.element(dialog.getByText('Long enough for 20 coins')).toBeVisible()

  const data = { id: 5, stars: 4, body: 'So calm, and so cruel' }
  // The wallet in this answer holds a total and not a gain: the store must end up at exactly 777,
  // whatever it held before and without adding the 20 coins itself.
  const paid = { data, summary, reward: { coins: 20, paid: true }, wallet: { coins: 777 } }
  await script('trouble', { on: 'PUT /games/:game/review', status: 200, body: paid })
  await dialog.getByRole('button', { name: 'Save' }).click()
  await expect.element(page.getByRole('heading', { name: 'Your review' })).toBeVisible()
  await expect.element(page.getByText('+20 coins')).not.toBeInTheDocument()
  expect(useWalletStore.getState().coins).toBe(777)
})

test('reviews that failed to load can be requested again; one without an author can’t be used to block anyone', async () => {
  const data = [{ id: 5, user: null, stars: 4, body: 'I was here' }]
  // The two answers are used up in order: the first request fails and brings up the button, and
  // the repeated one gets the review without an author.
  await script('trouble', { on: 'GET /games/:game/reviews', status: 503 })
  await script('trouble', { on: 'GET /games/:game/reviews', status: 200, body: { data, summary: { avg: 4, count: 1 } } })
  await renderPage('chess')
  await pressAtOnce(button('Try again'))
  await button('Review options').click()
  await button('Report review').click()
  // Once this button is visible, the report form is open. Without waiting for it, the check that
  // there is no block button could pass too early.
  await expect.element(button('Send report')).toBeVisible()
  await expect.element(button(/^Block /)).not.toBeInTheDocument()
})

test('if nothing about a game could be loaded, it isn’t shown as a game without ratings', async () => {
  // The catalogue and the reviews both have to fail, so that neither can supply a rating. The
  // label then has a dash where the number would be.
  for (const on of ['GET /games', 'GET /games/:game/reviews']) await script('trouble', { on, status: 503 })
  await renderPage('chess')
  await expect.element(button('Try again')).toBeVisible()
  await expect.element(button(/^–\s*rating$/)).toBeVisible()
})

test('without an account, the user isn’t invited to write the first review', async () => {
  // Called without tokens, this ends the session that `beforeEach` has started.
  await storeTokens()
  await renderPage('chess')
  await expect.element(page.getByText('You need an account to see reviews')).toBeVisible()
})

test('a game that this version doesn’t know asks for an update', async () => {
  await renderPage('sudoku')
  await expect.element(page.getByRole('heading', { name: 'This version of Kivora doesn’t have this game' })).toBeVisible()
  await expect.element(button('Update')).toBeVisible()
})
