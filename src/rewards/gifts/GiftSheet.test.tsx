/*
 * Tests the gift sheet in a browser against a scripted server whose responses can be held, dropped
 * or replaced. The main concern is that a gift is paid for once, however often the user taps after
 * a lost response, and that a late response only affects the sheet and the choice it belongs to.
 * Each test starts signed in, with a synced wallet and a recipient taken from the people around.
 * Wallet, store sheet, alerts and named operations live in global stores, so a test can inherit
 * what an earlier one left there.
 */
import { MemoryRouter } from 'react-router'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { type Locator, page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { apiRequest } from '#/core/net/request/apiClient'
import { useOperations } from '#/core/net/request/requestOnce'
import { readList } from '#/lib/readFields'
import { DAY, MINUTE } from '#/lib/time'
import { withoutTimeout } from '#/lib/withoutTimeout.testing'
import { clearAlert, currentAlert } from '#/ui/kit/notices/alertStore'
import { pressAtOnce } from '#/ui/kit/taps/pressAtOnce.testing'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { useStoreSheet } from '../wallet/storeSheet'
import { syncWallet, useWalletStore } from '../walletStore'
import { GiftSheet } from './GiftSheet'
import { giftOperation, sendGift } from './giftCalls'
import '#/ui/theme.css'

const { signIn, script } = claimStandIn({ town: true })
let to: number

beforeAll(async () => {
  // Buttons, headings and alerts are found by their English texts, so these must be loaded before
  // the first render.
  setLocale('en')
  await loadTexts()
})
beforeEach(async () => {
  // An earlier test may have left the store sheet open, and several tests check that it stays
  // closed.
  useStoreSheet.getState().hide()
  await signIn()
  const { data } = (await apiRequest('/around?limit=1&scope=everywhere')) as { data: unknown }
  await syncWallet()
  // The one person requested is enough, as the tests need only a valid recipient.
  to = readList<{ id: number }>(data, 'object')[0]!.id
})

test('if the response to a gift was lost, the next tap confirms it without a second payment, even much later and without coins', async () => {
  // Spends 600 coins in advance. After the payment in the sheet, fewer than 600 are left, so the
  // final tap has to work although the balance no longer covers a guitar.
  await sendGift(to, 'guitar')
  await syncWallet()
  const { coins } = useWalletStore.getState()
  expect(coins, 'enough for one more and not for two').toSatisfy((left: number) => left >= 600 && left < 1200)

  const onSent = vi.fn()
  await render(
    <MemoryRouter>
      <GiftSheet open onClose={() => {}} to={String(to)} toName="Reza" initial="guitar" onSent={onSent} />
    </MemoryRouter>,
  )
  // The browser itself retries on another connection.
  await script('trouble', { on: 'POST /users/:id/gift', drop: 'after', times: 30 })
  const send = page.getByRole('button', { name: /^Send the guitar/i })
  await send.click()
  await expect.element(page.getByRole('alert')).toBeVisible()
  // The server has taken the payment although the app never got the response. This is what sets
  // the case apart from a request that failed on the way.
  await vi.waitFor(() => expect(useWalletStore.getState().coins).toBe(coins - 600))
  await script('endTroubles')
  // Only the date is faked. Real timers keep running, as the waiting in the test and in the app
  // depends on them.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 11 * MINUTE })
  await send.click()
  await vi.waitFor(() => expect(onSent).toHaveBeenCalledOnce())
  vi.useRealTimers()
  // Two taps, one payment: the balance is still 600 below the start, not 1200.
  expect(useWalletStore.getState().coins).toBe(coins - 600)
  // With too few coins for another guitar, a tap that counted as a new gift would have led to the
  // store.
  expect(useStoreSheet.getState().open).toBe(false)
})

test('a sheet that opens long after a lost response offers a new gift', async () => {
  // Plants the trace of a gift whose outcome was never learned, under the name made from recipient
  // and gift. At 8 days, it is too old to be picked up again.
  useOperations.setState({ named: { [giftOperation(to, 'tea')]: { key: 'earlier', at: Date.now() - 8 * DAY, body: '{}' } } })
  await render(
    <MemoryRouter>
      <GiftSheet open onClose={() => {}} to={String(to)} toName="Reza" initial="tea" />
    </MemoryRouter>,
  )
  await expect.element(page.getByRole('button', { name: /^Send the tea/i })).toBeVisible()
  // The alert is the sign that the sheet is resuming an unconfirmed gift.
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument()
})

test('after a lost response, the reopened sheet sends the same gift, and the one after that is a new gift', async () => {
  const onSent = vi.fn()
  const sheet = (open: boolean) => (
    <MemoryRouter>
      <GiftSheet open={open} onClose={() => {}} to={String(to)} toName="Reza" initial="tea" onSent={onSent} />
    </MemoryRouter>
  )
  const { coins } = useWalletStore.getState()
  const { rerender } = await render(sheet(true))
  await script('trouble', { on: 'POST /users/:id/gift', drop: 'after', times: 30 })
  const send = page.getByRole('button', { name: /^Send the tea/i })
  await send.click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('you only pay once')
  await vi.waitFor(() => expect(useWalletStore.getState().coins).toBeLessThan(coins))
  // The balance after exactly one tea. Its distance from the starting balance serves as the price
  // further down.
  const once = useWalletStore.getState().coins
  await script('endTroubles')
  await rerender(sheet(false))
  await rerender(sheet(true))
  // The notice has to survive closing, since the user still needs to know that the next tap won't
  // cost anything.
  await expect.element(page.getByRole('alert')).toBeVisible()
  await send.click()
  await vi.waitFor(() => expect(onSent).toHaveBeenCalledOnce())
  // The retry was accepted without changing the balance.
  expect(useWalletStore.getState().coins).toBe(once)
  await rerender(sheet(false))
  await rerender(sheet(true))
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument()
  await send.click()
  // One more price below the balance after the first tea. If that went from 1000 to 990, the
  // second leads to 2 * 990 - 1000 = 980.
  await vi.waitFor(() => expect(useWalletStore.getState().coins).toBe(2 * once - coins))
})

// Both cases close the sheet while the request is held. They differ in whether the new sheet is
// mounted before or after the response is let through.
test.each([
  ['while the request is pending', true],
  ['after the response has arrived', false],
])(
  'a gift sheet that was closed during the request and opens again %s shows that the gift was sent and doesn’t offer it again',
  async (_, isEarly) => {
    // A new key remounts the sheet, as if the user had left the page meanwhile.
    const sheet = (opening: number, open = true) => (
      <MemoryRouter key={opening}>
        <GiftSheet open={open} onClose={() => {}} to={String(to)} toName="Reza" initial="tea" />
      </MemoryRouter>
    )
    const { coins } = useWalletStore.getState()
    const { rerender } = await render(sheet(1))
    await script('hold', { on: 'POST /users/:id/gift' })
    const send = page.getByRole('button', { name: /Send the tea/i })
    await send.click()
    // Comes before closing, so that the request is already under way when the sheet goes.
    await script('held', { on: 'POST /users/:id/gift' })
    await rerender(sheet(1, false))
    if (isEarly) {
      await rerender(sheet(2))
      // The new sheet has none of the old one's component state, so it must learn of the pending
      // request from outside the component.
      await expect.element(send).toHaveAttribute('aria-busy', 'true')
      await expect.element(page.getByRole('alert')).not.toBeInTheDocument()
    }
    await script('letGo')
    // In the late case, this makes sure that the payment has gone through before the sheet is
    // mounted again.
    await vi.waitFor(() => expect(useWalletStore.getState().coins).toBeLessThan(coins))
    if (!isEarly) await rerender(sheet(2))
    await expect.element(page.getByRole('heading', { name: 'Tea sent to Reza' })).toBeVisible()
    await expect.element(send).not.toBeInTheDocument()
    // The next gift counts as a new one.
    await rerender(sheet(2, false))
    // The sent message is shown for one opening only. After that, the same gift can be sent again.
    await rerender(sheet(3))
    await expect.element(send).toBeEnabled()
  },
)

test('no other gift can be chosen while one is being sent, because the result refers to that one', async () => {
  await render(
    <MemoryRouter>
      <GiftSheet open onClose={() => {}} to={String(to)} toName="Reza" initial="tea" />
    </MemoryRouter>,
  )
  const on = 'POST /users/:id/gift'
  await script('hold', { on, drop: 'after' })
  // Covers repeated requests after the held one, so that the app's own retries lose their
  // responses too.
  await script('trouble', { on, drop: 'after', times: 30 })
  await page.getByRole('button', { name: /^Send the tea/i }).click()
  await script('held', { on })
  // A tap on another gift while the first is pending. The later checks show that the choice stayed
  // on the tea.
  await page.getByRole('button', { name: /^Rose/ }).click()
  await script('letGo')
  // The promise to pay only once is about the tea. Had the choice moved to the rose, it would
  // stand beside a gift that was never paid for.
  await expect.element(page.getByRole('alert')).toHaveTextContent('you only pay once')
  await expect.element(page.getByRole('button', { name: /^Send the tea/i })).toBeVisible()
  await script('endTroubles')
})

test('a response that arrives after the sheet was closed doesn’t affect the next sheet', async () => {
  const onClose = vi.fn()
  const sheet = (open: boolean, name: string) => (
    <MemoryRouter>
      <GiftSheet open={open} onClose={onClose} to={String(to)} toName={name} initial="tea" />
    </MemoryRouter>
  )
  const { rerender } = await render(sheet(true, 'Reza'))
  // A definite refusal, unlike the lost responses above: the server answers, and the gift isn't
  // sent.
  const refusal = { on: 'POST /users/:id/gift', status: 403, body: { error: 'gift_blocked' } }
  await script('hold', refusal)
  // If the sheet opens slowly, the app may have repeated the request meanwhile.
  await script('trouble', { ...refusal, times: 9 })
  await page.getByRole('button', { name: /^Send the tea/i }).click()
  await rerender(sheet(false, 'Reza'))
  await rerender(sheet(true, 'Mina'))
  await script('letGo')
  // The sheet for the second person still offers its gift, although the refusal for the first has
  // come in.
  await expect.element(page.getByRole('heading', { name: 'Tea for Mina' })).toBeVisible()
  expect(onClose).not.toHaveBeenCalled()
  // The notice about the first gift waits until no sheet is open.
  await rerender(sheet(false, 'Mina'))
  await vi.waitFor(() => expect(currentAlert()?.id).toBe('gift-failed'))
  await script('endTroubles')
})

test('a user who signs in while the previous user’s gift is being sent sees no message about it', async () => {
  const sheet = (open: boolean) => (
    <MemoryRouter>
      <GiftSheet open={open} onClose={() => {}} to={String(to)} toName="Reza" initial="tea" />
    </MemoryRouter>
  )
  // The previous test ends with a failure notice in the global store, which would break the check
  // for null.
  clearAlert()
  const { rerender } = await render(sheet(true))
  await script('hold', { on: 'POST /users/:id/gift' })
  await page.getByRole('button', { name: /^Send the tea/i }).click()
  await script('held', { on: 'POST /users/:id/gift' })
  await rerender(sheet(false))
  // Signs in again while the first user's request is still held.
  await signIn()
  expect(currentAlert()).toBeNull()
  await script('letGo')
})

/** Taps the button of a gift that is too expensive. The server's response, a balance of 2 coins, is held until `letGo`. */
async function tapTopUp(): Promise<Locator> {
  // Slightly more than the 1 coin that the tests put in the store, so that the arrival of the
  // answer can be seen in the balance.
  const low = { on: 'GET /me/wallet', status: 200, body: { coins: 2, diamonds: 0, gold_until: null } }
  // Comes first, because the server uses the first instruction that fits a request.
  await script('hold', low)
  // Answers further wallet requests with the same balance, including the one after a second tap.
  await script('trouble', { ...low, times: 9 })
  const topUp = page.getByRole('button', { name: 'Top up balance' })
  await expect.element(topUp).toBeVisible()
  // The longest time that the app waits for the server.
  withoutTimeout(4000)
  await pressAtOnce(topUp)
  await vi.waitFor(() => expect(topUp.element()).toHaveAttribute('aria-busy', 'true'))
  return topUp
}

test('while the server is asked about a low balance, the button is busy; the answer doesn’t affect the next sheet', async () => {
  const onClose = vi.fn()
  const sheet = (open: boolean, name: string) => (
    <MemoryRouter>
      <GiftSheet open={open} onClose={onClose} to={String(to)} toName={name} initial="guitar" />
    </MemoryRouter>
  )
  // Far below the 600 coins of the guitar, so the sheet offers to top up instead of to send.
  useWalletStore.setState({ coins: 1 })
  const { rerender } = await render(sheet(true, 'Reza'))
  const topUp = await tapTopUp()
  await rerender(sheet(false, 'Reza'))
  await rerender(sheet(true, 'Mina'))
  // The busy state belongs to the earlier opening and must not carry over, although its request is
  // still pending.
  expect(topUp.element()).not.toHaveAttribute('aria-busy')
  await script('letGo')
  // The balance itself is still taken over. Waiting for it ensures that the checks below run after
  // the answer has arrived.
  await vi.waitFor(() => expect(useWalletStore.getState().coins).toBe(2))
  expect(useStoreSheet.getState().open).toBe(false)
  expect(onClose).not.toHaveBeenCalled()
  // In this sheet, the answer counts.
  await topUp.click()
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce())
  // The shortfall is 600 - 2, from the server's balance. The 1 coin known before would have given
  // 599.
  expect(useStoreSheet.getState().reason).toEqual({ kind: 'short', need: 598 })
  await script('endTroubles')
})

test('if another gift is chosen while the server is asked about a low balance, the answer no longer counts', async () => {
  const onClose = vi.fn()
  useWalletStore.setState({ coins: 1 })
  await render(
    <MemoryRouter>
      <GiftSheet open onClose={onClose} to={String(to)} toName="Reza" initial="guitar" />
    </MemoryRouter>,
  )
  const topUp = await tapTopUp()
  // The sheet stays open here. Changing the choice alone has to end the wait for the answer.
  await pressAtOnce(page.getByRole('button', { name: /^Rose/ }))
  expect(topUp.element()).not.toHaveAttribute('aria-busy')
  await script('letGo')
  // Without this wait, the checks that nothing happened could pass merely because the answer was
  // still on its way.
  await vi.waitFor(() => expect(useWalletStore.getState().coins).toBe(2))
  expect(useStoreSheet.getState().open).toBe(false)
  expect(onClose).not.toHaveBeenCalled()
  await script('endTroubles')
})
