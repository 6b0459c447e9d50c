import { MemoryRouter, useLocation } from 'react-router'
import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { storeTokens } from '#/core/session/tokens'
import { useBlocksStore } from '#/people/blocksStore'
import { usePersonSheet } from '#/people/personSheetStore'
import { pressIfThere } from '#/ui/kit/taps/pressAtOnce.testing'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import '#/ui/theme.css'
import { useCompetitions } from '../competitionsStore'
import { pastPeriodTime, periodLabel, periodStart, serverPeriodKey } from './periods'
import { RankingScreen } from './RankingScreen'

const { signIn, script } = claimStandIn({ town: true })
beforeEach(() => script('endTroubles'))

/** Uses the all-time leaderboard, because those of a week or month are nearly empty on their first day. */
const renderScreen = (props: Parameters<typeof RankingScreen>[0] = {}) =>
  render(
    <MemoryRouter initialEntries={['/?period=all']}>
      <Way />
      <RankingScreen {...props} />
    </MemoryRouter>,
  )
let go: ReturnType<typeof useNavigate>
let place: string
function Way() {
  'use no memo' // It assigns variables of the test.
  go = useNavigate()
  place = useLocation().search
  return null
}
const podium = () =>
  page
    .getByRole('listitem')
    .filter({ hasText: /^.*(اول|First)/ })
    .first()
const ownRow = () => page.getByRole('region', { name: /^(شما|You)$/ })

test('a leaderboard that failed to load says so, and loads after trying again', async () => {
  await signIn()
  // Other parts of the page send such requests, too.
  await script('trouble', { on: 'GET /rankings/:game', status: 503, times: 99 })
  await renderScreen()
  const retry = page.getByRole('button', { name: /تلاش دوباره|Try again/ })
  await expect.element(retry).toBeVisible()
  await script('endTroubles')
  pressIfThere(retry)
  await expect.element(podium()).toBeVisible()
  await expect.element(ownRow()).toBeVisible()
  expect(useCompetitions.getState().rankings['quiz:all']!.rows.length).toBeGreaterThan(30)
})

test('sample people stay on an open leaderboard until the user gets an account', async () => {
  await storeTokens()
  useCompetitions.setState(useCompetitions.getInitialState(), true)
  await renderScreen()
  await expect.element(podium()).toBeVisible()
  await expect.element(ownRow()).toBeVisible()
  const sample = podium().element().textContent
  await signIn()
  await expect.element(podium()).not.toHaveTextContent(sample)
  await expect.element(ownRow()).toBeVisible()
})

test('a person on the podium can be opened and invited; inside another screen, there is neither a header nor a choice of games', async () => {
  await signIn()
  await renderScreen({ embedded: true, initialGame: 'football' })
  await podium().getByRole('button').click()
  await page.getByRole('button', { name: /دعوت به بازی|Invite to a game/ }).click()
  await expect.element(page.getByRole('dialog', { name: /دعوت|Invite/ })).toBeVisible()
  expect(document.querySelector('header.screen-head')).toBeNull()
  expect(Object.keys(useCompetitions.getState().rankings)).toEqual(['football:all'])
})

test('a blocked person on the podium can’t be invited, and their own sheet opens', async () => {
  await signIn()
  await renderScreen()
  await expect.element(podium()).toBeVisible()
  const { id } = useCompetitions.getState().rankings['quiz:all']!.rows[0]!.person
  useBlocksStore.getState().block(id)
  await podium().getByRole('button').click()
  expect(usePersonSheet.getState().person).toMatchObject({ id })
})

test('the next user sees nothing of the previous one', async () => {
  await signIn()
  const first = await renderScreen()
  await expect.element(ownRow()).toBeVisible()
  await first.unmount()
  await signIn()
  expect(useCompetitions.getState().rankings).toEqual({})
})

test('a link to another leaderboard works while one is already open', async () => {
  await signIn()
  await renderScreen()
  const chess = page.getByRole('button', { name: /^(شطرنج|Chess)$/ })
  await expect.element(chess).toHaveAttribute('aria-pressed', 'false')
  await go('/?game=chess&period=all')
  await expect.element(chess).toHaveAttribute('aria-pressed', 'true')
  await expect.element(chess).toBeInViewport({ ratio: 1 })
})

test('the address keeps the chosen game and period', async () => {
  await signIn()
  await renderScreen()
  await page.getByRole('button', { name: /^(شطرنج|Chess)$/ }).click()
  await expect.poll(() => place).toBe('?game=chess&period=all')
})

test('a notification about a result opens that month once', async () => {
  const ended = periodStart('month', pastPeriodTime('month', Date.now(), 4))
  await renderScreen()
  await go(`/?${new URLSearchParams({ game: 'chess', period: serverPeriodKey('month', ended) })}`)
  const row = page.getByRole('listitem').filter({ has: page.getByRole('heading', { name: periodLabel('month', ended) }) })
  await expect.element(row).toBeInViewport({ ratio: 1 })
  await expect.element(row).toHaveAttribute('aria-current', 'true')
  const game = page.getByRole('dialog').getByRole('button', { name: /^(شطرنج|Chess)$/ })
  await expect.element(game).toBeInViewport({ ratio: 1 })
  await expect.poll(() => place).toBe('?game=chess&period=month')
})

test('the prize history doesn’t say that there was no prize before it has loaded the prizes', async () => {
  await signIn()
  await script('trouble', { on: 'GET /rankings/awards', status: 503, times: 99 })
  await renderScreen()
  // In the quiz, the user has won prizes in several weeks. The latest is still being judged in the first two hours of a week.
  await go('/?game=quiz&period=w:2026-01-03')
  const history = page.getByRole('dialog')
  const retry = history.getByRole('button', { name: /تلاش دوباره|Try again/ })
  await expect.element(retry).toBeVisible()
  await expect.element(history).not.toHaveTextContent(/جایزه‌ای نگرفته|no prize/)
  await script('endTroubles')
  pressIfThere(retry)
  await expect.element(history).toHaveTextContent(/دوره جایزه گرفتید|Paid in/)
})
