import { MemoryRouter, useLocation } from 'react-router'
import { beforeEach, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { currentAlert } from '#/ui/kit/notices/alertStore'
import { setUserActivity, useSheetQueue } from '#/ui/navigation/interruptions/whenFree'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { useUnseenGiftsStore } from '../gifts/giftInventory'
import { RewardCardSheet } from './RewardCardSheet'
import { RewardCardsHost } from './RewardCardsHost'
import { useRewardCardsStore } from './rewardCards'
import '#/ui/theme.css'

const { signIn, script } = claimStandIn()
const DAY = 86_400_000
const coinCard = (change: object = {}) => ({
  id: 5,
  state: 'new',
  seen: false,
  segment: 'active',
  minutes: 30,
  code: null,
  expires_at: Date.now() + DAY,
  ends_at: null,
  prize: { kind: 'coin', amount: 150 },
  ...change,
})
const scriptAnswer = (on: string, body: object) => script('trouble', { on, status: 200, body })

function App() {
  return (
    <>
      <output>{useLocation().pathname}</output>
      <RewardCardsHost active />
      <RewardCardSheet />
    </>
  )
}
const renderApp = () =>
  render(
    <MemoryRouter>
      <App />
    </MemoryRouter>,
  )
const sheet = page.getByRole('dialog', { name: 'For showing up so often' })
const openIt = page.getByRole('button', { name: 'Open', exact: true })

beforeEach(async () => {
  setLocale('en')
  await loadTexts()
  await script('endTroubles')
  await signIn()
  useRewardCardsStore.setState({ cards: [], open: null })
  useUnseenGiftsStore.setState({ list: [] })
})

test('a new card opens by itself; if scratching fails, the user can retry; the prize leads to the wallet; the next card waits', async () => {
  const next = coinCard({ id: 6 })
  await scriptAnswer('GET /me/rewards', { data: [coinCard(), next] })
  await renderApp()
  await expect.element(sheet).toBeVisible()
  await script('trouble', { on: 'POST /me/rewards/:id/scratch', status: 400 })
  await scriptAnswer('GET /me/rewards', { data: [coinCard(), next] })
  await openIt.click()
  await expect.poll(() => currentAlert()?.title).toBe('This isn’t possible.')
  await expect.poll(() => getComputedStyle(document.querySelector('[data-foil]')!).opacity).toBe('1')
  await scriptAnswer('POST /me/rewards/:id/scratch', { data: coinCard({ state: 'landed' }), wallet: { coins: 1390 } })
  await openIt.click()
  await expect.element(page.getByText('150 coins added to your wallet')).toBeVisible()
  await page.getByRole('button', { name: 'Open wallet' }).click()
  await expect.element(page.getByText('/settings/wallet')).toBeInTheDocument()
  const waiting = () => useSheetQueue.getState().waiting.map(({ kind }) => kind)
  await expect.poll(() => [useSheetQueue.getState().current, waiting()]).toEqual([null, ['reward']])
  await expect.element(sheet).not.toBeInTheDocument()
})

test('if the response was lost, the code shows as soon as the server can be asked', async () => {
  const prize = { kind: 'code', off: { year: 90_000 } }
  await scriptAnswer('GET /me/rewards', { data: [coinCard({ prize, seen: true })] })
  await renderApp()
  await expect.poll(() => useRewardCardsStore.getState().cards).toHaveLength(1)
  useRewardCardsStore.getState().show(5)
  await script('trouble', { on: 'POST /me/rewards/:id/scratch', status: 500, times: 2 })
  await script('hold', { on: 'POST /me/rewards/:id/scratch', status: 500 })
  const running = coinCard({ prize, state: 'running', code: 'KIV-12345', ends_at: Date.now() + 30 * 60_000 })
  await scriptAnswer('GET /me/rewards', { data: [running] })
  await openIt.click()
  // Closing it now would hide the code while its time runs.
  await userEvent.keyboard('{Escape}')
  await script('letGo')
  await expect.poll(() => currentAlert()?.title).toMatch(/^No answer came, so the card may be open/)
  await expect.element(page.getByText('KIV-12345')).toBeVisible()
})

test('the card doesn’t cover a match that begins, and returns after it', async () => {
  await scriptAnswer('GET /me/rewards', { data: [coinCard({ seen: true })] })
  await renderApp()
  await expect.poll(() => useRewardCardsStore.getState().cards).toHaveLength(1)
  useRewardCardsStore.getState().show(5)
  await expect.element(sheet).toBeVisible()
  setUserActivity('play')
  await expect.element(sheet).not.toBeInTheDocument()
  setUserActivity('browse')
  await expect.element(sheet).toBeVisible()
})

test('a code shows how long it is still valid', async () => {
  const running = coinCard({
    state: 'running',
    code: 'KIV-12345',
    ends_at: Date.now() + 100 * 60_000,
    prize: { kind: 'code', off: { year: 90_000 } },
  })
  await scriptAnswer('GET /me/rewards', { data: [running] })
  await renderApp()
  await expect.poll(() => useRewardCardsStore.getState().cards).toHaveLength(1)
  useRewardCardsStore.getState().show(5)
  await expect.element(page.getByText('KIV-12345')).toBeVisible()
  await expect.element(page.getByText(/^(100:00|99:\d\d)$/)).toBeVisible()
})

test('a renewal card counts no days if the membership has already ended', async () => {
  await scriptAnswer('GET /me/rewards', { data: [coinCard({ segment: 'ending', seen: true })] })
  await renderApp()
  await expect.poll(() => useRewardCardsStore.getState().cards).toHaveLength(1)
  useRewardCardsStore.getState().show(5)
  const renewal = page.getByRole('dialog', { name: 'A renewal prize card' })
  await expect.element(renewal).toBeVisible()
  await expect.element(renewal).not.toHaveTextContent(/days/)
})
