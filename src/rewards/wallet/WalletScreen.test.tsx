import { MemoryRouter } from 'react-router'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { ACCESS_OPEN, useAccessStore } from '#/core/access/accessStore'
import { setLocale } from '#/core/i18n/locale'
import { translate } from '#/core/i18n/translate'
import { storeTokens } from '#/core/session/tokens'
import { HOUR, MINUTE } from '#/lib/time'
import { currentAlert } from '#/ui/kit/notices/alertStore'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { useAdsConfigStore } from '../ads/adsConfigStore'
import { WinSheet } from '../celebrations/WinSheet'
import { useWinStore } from '../celebrations/winStore'
import { useWalletStore } from '../walletStore'
import { GoldPerks } from './GoldPerks'
import { useLedgerStore } from './ledgerStore'
import { WalletScreen } from './WalletScreen'
import '#/ui/theme.css'

const open = () =>
  render(
    <MemoryRouter>
      <WalletScreen />
      <WinSheet />
    </MemoryRouter>,
  )
const swap = () => page.getByRole('button', { name: 'Swap gems for coins' })

beforeEach(async () => {
  setLocale('en')
  await storeTokens(null)
  useWinStore.getState().hide()
  // `setState` merges, so the initial state is spread in to also reset fields such as `quota`,
  // `videos` and `gold` that an earlier test has set.
  useWalletStore.setState({ ...useWalletStore.getInitialState(), diamonds: 7, coins: 100 })
  useLedgerStore.getState().clear()
})

test('exchanging all gems for coins is celebrated and recorded', async () => {
  await open()
  await swap().click()
  const slider = page.getByRole('slider', { name: 'Number of gems' })
  // The slider ends at the gem balance, so the End key below selects all 7 gems.
  await expect.element(slider).toHaveAttribute('max', '7')
  ;(slider.element() as HTMLElement).focus()
  await userEvent.keyboard('{End}')
  await page.getByRole('button', { name: 'Swap 7 gems' }).click()
  await expect.element(page.getByRole('dialog', { name: '70 coins added' })).toBeVisible()
  // One gem gives 10 coins: 7 gems become 70 coins, and 100 + 70 = 170.
  expect(useWalletStore.getState()).toMatchObject({ diamonds: 0, coins: 170 })
  expect(useLedgerStore.getState().entries).toMatchObject([{ kind: 'exchange', amount: 70, currency: 'coin' }])
})

test('without gems, the sheet doesn’t open', async () => {
  useWalletStore.setState({ diamonds: 0 })
  await open()
  await swap().click()
  // The alert comes first, so the check for the missing slider runs after the tap has been
  // handled.
  await expect.poll(() => currentAlert()?.id).toBe('swap-empty')
  await expect.element(page.getByRole('slider')).not.toBeInTheDocument()
})

test.each([
  [{ used: 0, remaining: 25 }, 5, '20 cards left', 'of 25'],
  [{ used: 25, remaining: 0 }, 25, '0 cards left', '20 min to the next cards'],
])('the batch of cards follows the server’s limit: %o', async (counted, used, left, more) => {
  // 19 minutes and 59 seconds remain, which the screen shows as 20 min. In the first case 25 − 5
  // leaves 20 cards.
  const quota = { limit: 25, extra: 0, resets_at: Date.now() + 20 * MINUTE - 1000, window_minutes: 30, unlimited: false, ...counted }
  useWalletStore.setState({ quota, used })
  await open()
  await expect.element(page.getByText(left)).toBeVisible()
  await expect.element(page.getByText(more)).toBeVisible()
})

test('with an account, the server makes the exchange once and records it', async () => {
  const { signIn, script } = claimStandIn()
  await signIn()
  await open()
  await expect.poll(() => useWalletStore.getState().coins).toBe(1240)
  await swap().click()
  // The server makes the exchange but its answer is lost, so the request has to be repeated.
  // Balances of 134 and 1250 prove that it counted once: a second exchange would lead to 133 and
  // 1260.
  await script('trouble', { on: 'POST /me/wallet/exchange', drop: 'after' })
  await page.getByRole('button', { name: 'Swap 1 gem' }).click()
  await expect.element(page.getByRole('dialog', { name: '10 coins added' })).toBeVisible()
  await expect.poll(() => useWalletStore.getState()).toMatchObject({ diamonds: 134, coins: 1250 })
  await expect.poll(() => useLedgerStore.getState().entries[0]).toMatchObject({ kind: 'exchange' })
})

test('after an exchange without a response, the sheet says so, and a retry is the same exchange, even if the sheet was closed', async () => {
  const { signIn, script } = claimStandIn()
  await signIn()
  await open()
  await expect.poll(() => useWalletStore.getState().diamonds).toBe(135)
  await swap().click()
  // The browser itself retries on another connection.
  await script('trouble', { on: 'POST /me/wallet/exchange', drop: 'after', times: 30 })
  const sheet = page.getByRole('dialog', { name: 'Swap gems for coins' })
  await page.getByRole('button', { name: 'Swap 1 gem' }).click()
  // With an unclear outcome, the sheet stays open and carries the message itself, instead of an
  // alert outside it.
  await expect.element(sheet.getByRole('alert')).toHaveTextContent('only swapped once')
  await script('endTroubles')
  await userEvent.keyboard('{Escape}')
  await expect.element(sheet).not.toBeInTheDocument()
  await swap().click()
  // The unclear exchange outlives the sheet: the message is there again on reopening, before
  // anything is tapped.
  await expect.element(sheet.getByRole('alert')).toBeVisible()
  await page.getByRole('button', { name: 'Swap 1 gem' }).click()
  await expect.element(page.getByRole('dialog', { name: '10 coins added' })).toBeVisible()
  // Two taps, but only one gem is gone from 135, because the second tap asked for the same
  // exchange.
  await expect.poll(() => useWalletStore.getState()).toMatchObject({ diamonds: 134, coins: 1250 })
})

test('offline, the user learns why nothing was exchanged', async () => {
  const { signIn, script } = claimStandIn()
  await signIn()
  await open()
  await expect.poll(() => useWalletStore.getState().diamonds).toBe(135)
  await swap().click()
  // Dropped requests alone don't make the browser report that it is offline, so `onLine` is faked
  // too. The spy would outlast this test without the restore.
  const line = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  onTestFinished(() => void line.mockRestore())
  await script('trouble', { on: 'POST /me/wallet/exchange', drop: 'before', times: 30 })
  await page.getByRole('button', { name: 'Swap 1 gem' }).click()
  await expect.poll(() => currentAlert()?.title).toBe(translate('en', 'failure.offline'))
})

test('when a balance changes, the transactions are read again', async () => {
  await claimStandIn().signIn()
  await open()
  await expect.poll(() => useLedgerStore.getState().source).toBe('server')
  // Both first reads have to be over before the ledger is cleared. Otherwise a late answer could
  // satisfy the last line without a new read.
  await expect.poll(() => useWalletStore.getState().diamonds).toBe(135)
  useLedgerStore.getState().clear()
  // Going from 135 to 130 gems changes a dependency of the screen's `useLoad`, and this starts the
  // new read.
  useWalletStore.setState({ diamonds: 130 })
  await expect.poll(() => useLedgerStore.getState().source).toBe('server')
})

test('if the server doesn’t support the exchange, the gems stay', async () => {
  const { signIn, script } = claimStandIn()
  await signIn()
  await open()
  await expect.poll(() => useWalletStore.getState().diamonds).toBe(135)
  await swap().click()
  await script('trouble', { on: 'POST /me/wallet/exchange', status: 404 })
  await page.getByRole('button', { name: 'Swap 1 gem' }).click()
  await expect.poll(() => currentAlert()?.id).toBe('swap')
  // No gem may be taken before the server has agreed, so there is nothing to give back here.
  expect(useWalletStore.getState().diamonds).toBe(135)
})

test('if the gems were spent on another phone, the user learns how many are missing', async () => {
  const { signIn, script } = claimStandIn()
  await signIn()
  await open()
  await expect.poll(() => useWalletStore.getState().diamonds).toBe(135)
  // The phone doesn't know yet.
  await script('hold', { on: 'GET /me/wallet' })
  useWalletStore.setState({ diamonds: 140 })
  await swap().click()
  ;(page.getByRole('slider').element() as HTMLElement).focus()
  await userEvent.keyboard('{End}')
  await page.getByRole('button', { name: 'Swap 140 gems' }).click()
  // Now the real balance arrives. 140 were asked for and 135 are there, so 5 are missing.
  await script('letGo')
  await expect.poll(() => currentAlert()?.title).toBe('You’re 5 gems short')
  expect(useWalletStore.getState().diamonds).toBe(135)
  // The sheet offers the remaining gems, and still does so if there is no response.
  await script('trouble', { on: 'POST /me/wallet/exchange', drop: 'after', times: 30 })
  await page.getByRole('button', { name: 'Swap 135 gems' }).click()
  await expect.element(page.getByRole('dialog').getByRole('alert')).toHaveTextContent('only swapped once')
  await expect.element(page.getByRole('button', { name: 'Swap 135 gems' })).toBeVisible()
})

test.each([
  { wallet: { used: 4 }, says: '6 cards left' },
  { wallet: { used: 10 }, refillsIn: 115_000, says: '2 min to the next cards' },
  { wallet: { videos: 6 }, says: 'That’s all the videos for now. They’re back with the next cards' },
  { wallet: { videos: 4 }, says: 'Watch a video for more cards · up to 2 more' },
  { wallet: { gold: true }, says: 'Unlimited cards' },
])('the current batch of cards shows: $says', async ({ wallet, refillsIn, says }) => {
  // The end is computed when the test runs, since the table is built earlier, when the module
  // loads. 115,000 ms are 1 min 55 s, shown as 2 min. Without a quota a batch has 10 cards, so 4
  // used leave 6.
  useWalletStore.setState({ ...wallet, refillAt: refillsIn ? Date.now() + refillsIn : null })
  useAdsConfigStore.getState().set({ slots: { 'deck.exhausted.rewarded': { enabled: true, chain: ['adivery'] } } })
  await open()
  await expect.element(page.getByText(says)).toBeVisible()
})

test('a discount code that was won on another phone shows', async () => {
  const { signIn, script } = claimStandIn()
  await signIn()
  const coupons = [{ code: 'GOLD20', at: Date.now(), expiresAt: Date.now() + HOUR }]
  // Has to be in place before the screen opens, because the codes are fetched when it mounts. The
  // 20% on the button is read from the code itself.
  await script('trouble', { on: 'GET /wheel', status: 200, body: { day: '2026-12-25', coupons } })
  await open()
  await expect.element(page.getByRole('button', { name: '20%' })).toBeVisible()
})

test('users without Around read nothing about cards and visitors', async () => {
  useAccessStore.setState({ phone: { ...ACCESS_OPEN, around: 'off' } })
  // `beforeEach` doesn't touch the access store, so the override would otherwise reach later
  // tests.
  onTestFinished(() => void useAccessStore.setState({ phone: null }))
  await open()
  await render(<GoldPerks />)
  await expect.element(page.getByText('Unlimited messages')).toBeVisible()
  // `elements()` looks once and doesn't wait. The visible perk above makes sure that there is a
  // rendered page to search.
  expect(page.getByText(/cards|viewed/i).elements()).toEqual([])
})

test('in a wallet that was left open past midnight, entries of the day before show their date', async () => {
  const evening = new Date(2026, 11, 25, 23, 50).getTime()
  // Only `Date` is faked. Real timers go on, which polling and rendering need.
  vi.useFakeTimers({ toFake: ['Date'], now: evening })
  onTestFinished(() => void vi.useRealTimers())
  useLedgerStore.getState().add({ kind: 'gift', amount: 5, currency: 'coin', at: evening })
  await open()
  await expect.element(page.getByText('23:50', { exact: true })).toBeInTheDocument()
  vi.setSystemTime(evening + 8 * HOUR)
  // The clock jumps to 07:50 the next day without any timer firing, so this event stands for the
  // user coming back to the page and makes it read the time again.
  document.dispatchEvent(new Event('visibilitychange'))
  await expect.element(page.getByText('25 December 2026 · 23:50')).toBeInTheDocument()
})
