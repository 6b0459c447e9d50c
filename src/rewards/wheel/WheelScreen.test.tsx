import { createMemoryRouter, RouterProvider } from 'react-router'
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { formatNum } from '#/core/i18n/format'
import { setLocale } from '#/core/i18n/locale'
import { storeTokens } from '#/core/session/tokens'
import { MINUTE } from '#/lib/time'
import { pressAtOnce } from '#/ui/kit/taps/pressAtOnce.testing'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { useAdsConfigStore } from '../ads/adsConfigStore'
import { useStoreSheet } from '../wallet/storeSheet'
import { syncWallet, useWalletStore } from '../walletStore'
import { WheelOddsSheet } from './WheelOddsSheet'
import { WheelScreen } from './WheelScreen'
import { syncWheel } from './wheelSpins'
import { useWheelStore } from './wheelStore'
import { BUILT_IN_TABLES, useWheelTables } from './wheelTables'
import '#/ui/theme.css'

const { signIn, script } = claimStandIn()
const button = (name: string | RegExp) => page.getByRole('button', { name })
/**
 * The balances in the store, which can be ahead of those in the header.
 */
const shown = () => ({ coins: useWalletStore.getState().coins, diamonds: useWalletStore.getState().diamonds })

/**
 * The screen uses navigation, so it needs a router. The path "*" matches any address.
 */
const openWheel = () => render(<RouterProvider router={createMemoryRouter([{ path: '*', element: <WheelScreen /> }])} />)
/**
 * Kept so that a test can unmount the screen and visit it again.
 */
let screen: Awaited<ReturnType<typeof openWheel>>

beforeEach(async () => {
  // The buttons are found by their English names, and one test below leaves the locale at Persian.
  setLocale('en')
  // Troubles set by an earlier test would otherwise also hit the sign-in and the first requests.
  await script('endTroubles')
  await signIn()
  await syncWallet()
  // Has to happen before the render, because the screen reads the history once to choose its first
  // list and would show a pending prize left by another test.
  useWheelStore.setState(useWheelStore.getInitialState())
  const video = { enabled: true, chain: ['adivery'], hours: {}, share: 100 }
  // Without an ad for this slot, the button for another spin by video wouldn't be offered.
  useAdsConfigStore.getState().set({ slots: { 'wheel.extraspin': video } })
  screen = await openWheel()
})

/** Collects the prize of a spin. A chest has to be opened first. */
async function collectPrize(): Promise<void> {
  const prize = page.getByRole('dialog', { name: 'Your prize' })
  await expect.element(prize).toBeVisible()
  // Repeated until the sheet closes, because the second of two quick taps on one place does nothing.
  const press = () => {
    // Takes the first of these buttons that exists, in this order, so a chest is opened before the
    // sheet is closed. `query` gives null for a missing button, and the empty array drops it.
    const [next] = ['Open it', 'Collect', 'Close'].flatMap((name) => button(name).query() ?? [])
    if (next instanceof HTMLElement) next.click()
    return prize.query()
  }
  // Each round of the poll presses once and returns the dialog, until it is gone.
  await expect.poll(press).toBeNull()
}

/** The prize may be Gold, with which another spin would be free. */
async function spinForFree(): Promise<void> {
  await button('Spin for free').click()
  await collectPrize()
  // Without Gold the one free spin is used up, and only then does the screen offer a video.
  useWalletStore.setState({ gold: false })
}

test('if the server fails after a watched video, the earned spin is offered again without another video', async () => {
  await spinForFree()
  // Fails often enough to outlast the repeats that the app makes by itself.
  await script('trouble', { on: 'POST /wheel/spin', status: 503, times: 9 })
  await button('Watch a video for another spin').click()
  await expect.element(button('Take the spin you’ve earned')).toBeVisible()
  await expect.element(page.getByText(/^No answer yet/)).toBeVisible()
  await script('endTroubles')
  await button('Take the spin you’ve earned').click()
  await collectPrize()
  await expect.element(button('Take the spin you’ve earned')).not.toBeInTheDocument()
  // The failed tries and the final one count as a single video spin.
  expect(useWheelStore.getState()).toMatchObject({ freeUsed: 1, videoUsed: 1 })
  // What the phone shows must already equal what the server has booked, so another sync changes
  // nothing.
  const before = shown()
  await syncWallet()
  expect(shown()).toEqual(before)
})

// With 0 or 1 lost responses the app gets its answer without help. With 99 it runs out of tries
// and has to find the spin later.
test.each([0, 1, 99])('after %i lost responses to a spin, the balances change only when the user has seen the prize', async (times) => {
  // The text of both balances in the header, read as one string.
  const shownBalances = () => document.querySelector('[data-kv-wallet]')?.parentElement?.textContent
  // Must join the numbers in the order of the header, gems before coins, or the comparison at the
  // end could never match.
  const walletBalances = () => formatNum(useWalletStore.getState().diamonds) + formatNum(useWalletStore.getState().coins)
  const before = walletBalances()
  await button('More gems').click()
  // The server books the spin and only its response is lost, so the server's balances change while
  // the phone knows nothing of it.
  await script('trouble', { on: 'POST /wheel/spin', drop: 'after', times })
  // Otherwise reading the wheel could confirm the spin before the message is checked.
  if (times === 99) await script('trouble', { on: 'GET /wheel', status: 503, times: 99 })
  await button(/^Spin for 15/).click()
  if (times === 99) {
    await expect.element(page.getByText(/^No answer yet/)).toBeVisible()
    // The store now has the new balances, but the header must keep the old ones while the spin is
    // open.
    await syncWallet.runAgain()
    expect(shownBalances()).toBe(before)
    await script('endTroubles')
  }
  await expect.element(page.getByRole('dialog', { name: 'Your prize' })).toBeVisible()
  // Still true with the sheet open: the prize counts as seen only after it has been collected.
  await syncWallet.runAgain()
  expect(shownBalances()).toBe(before)
  await collectPrize()
  await expect.poll(shownBalances).toBe(walletBalances())
})

test('while a spin has no response, the button shows its price and the stake can’t be changed', async () => {
  await button('More gems').click()
  await button('More gems').click()
  // Here the request is lost on its way, so unlike in the test above the server has nothing to
  // confirm.
  await script('trouble', { on: 'POST /wheel/spin', drop: 'before', times: 30 })
  await button(/^Spin for 45/).click()
  await expect.element(page.getByText(/^No answer yet/)).toBeVisible()
  await expect.element(button('Fewer gems')).toBeDisabled()
  // Two steps up made the price 45. It has to stay on the button, because pressing it repeats this
  // very spin.
  await expect.element(button(/^Spin for 45/)).toBeVisible()
  // The request never reached the server.
  const { open } = useWheelStore.getState()
  // Makes the open spin 11 minutes older without waiting. The next sync, which doesn't find it on
  // the server, then gives it up and unlocks the stake.
  useWheelStore.setState({ open: { ...open!, at: open!.at - 11 * MINUTE } })
  await syncWheel()
  await button('Fewer gems').click()
  await expect.element(button(/^Spin for 15/)).toBeVisible()
})

test('the button is busy while the server is asked whether gems are missing', async () => {
  // The highest stake costs more than the new user has, so the button names the missing gems and
  // not a price.
  useWheelStore.setState({ stake: 4 })
  const spin = button('165 gems short')
  await expect.element(spin).toBeVisible()
  await syncWallet.runAgain()
  // Holds the answer to the wallet request, so the busy state lasts until `letGo` and can be
  // observed.
  await script('hold', { on: 'GET /me/wallet' })
  await pressAtOnce(spin)
  await vi.waitFor(() => expect(spin.element()).toHaveAttribute('aria-busy', 'true'))
  await script('letGo')
  // Only after the server has confirmed the shortage does the store open, with the missing amount
  // as its reason.
  await vi.waitFor(() => expect(useStoreSheet.getState()).toMatchObject({ open: true, reason: { kind: 'short', need: 165 } }))
  await expect.element(spin).not.toHaveAttribute('aria-busy')
})

test('when the connection returns, the offline message disappears and the winners are loaded', async () => {
  const line = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  await button('Spin for free').click()
  await expect.element(page.getByText(/^You’re offline/)).toBeVisible()
  // Clears the time of the last load, so a value at the end proves that the winners were loaded
  // again.
  useWheelStore.setState({ winnersAt: null })
  // Must come before the event, since code that reacts to it may ask `navigator.onLine` again.
  line.mockRestore()
  dispatchEvent(new Event('online'))
  await expect.element(page.getByText(/^You’re offline/)).not.toBeInTheDocument()
  await expect.poll(() => useWheelStore.getState().winnersAt).not.toBeNull()
})

test('the text of every prize fits on the wheel, at any position', async () => {
  await expect.element(button('Spin for free')).toBeVisible()
  // Text measured in a fallback font would have other widths.
  await document.fonts.ready
  // Texts longer than their path lose letters at the ends, and the paths at the top are the shortest.
  const line = Math.min(...[...document.querySelectorAll<SVGPathElement>('.fortune-face path')].map((path) => path.getTotalLength()))
  // Returns the texts that are longer than the shortest path. Measuring against the shortest one
  // covers every position a socket can turn to.
  const getCutTexts = () =>
    [...document.querySelectorAll<SVGTextElement>('.fortune-face text')].flatMap((text) =>
      text.getComputedTextLength() > line ? text.textContent : [],
    )
  for (const locale of ['en', 'fa'] as const) {
    setLocale(locale)
    // The amounts grow with the stake, so each stake has texts of other lengths.
    for (const stake of [0, 1, 2, 3, 4]) {
      useWheelStore.setState({ stake })
      // Polled because the new locale and stake reach the wheel a little later. An empty list
      // means that nothing is cut.
      await expect.poll(getCutTexts, { message: `${locale} ${stake}` }).toEqual([])
    }
  }
})

test('with an account, no odds are shown before the server has sent its own', async () => {
  // Waits for the screen's own sync, whose answer could otherwise replace the tables set in the
  // next line.
  await expect.poll(() => useWheelStore.getState().live).toBe(true)
  // `true` replaces the whole state, so the store returns the built-in object itself. The sheet
  // recognises it by identity, and a merged copy wouldn't count.
  useWheelTables.setState(BUILT_IN_TABLES, true)
  const sheet = (data?: boolean) => <WheelOddsSheet open onClose={vi.fn()} level={0} loading={{ data, failed: !data, reload: vi.fn() }} />
  const { rerender } = await render(sheet())
  const odds = page.getByRole('dialog').getByText(/%$/)
  await expect.element(button('Try again')).toBeVisible()
  // Even after a failure the sheet must not fall back to the built-in odds.
  expect(odds.elements()).toEqual([])
  await rerender(sheet(true))
  await expect.poll(() => odds.elements().length).toBeGreaterThan(5)
})

test('without an account, this phone draws the prize, and a video brings another free spin', async () => {
  // Called without tokens it ends the session that `beforeEach` has started.
  await storeTokens()
  useWheelStore.setState(useWheelStore.getInitialState())
  await spinForFree()
  await button('Watch a video for another spin').click()
  await spinForFree()
  // `toMatchObject` compares the length of arrays, so this asks for exactly two spins, one free
  // and one by video.
  expect(useWheelStore.getState()).toMatchObject({ live: false, videoUsed: 1, history: [{}, {}] })
})

test.each(['an account', 'no account'])(
  'a user with %s who leaves while the wheel is spinning sees the prize at the next visit',
  async (who) => {
    if (who === 'no account') {
      await storeTokens()
      useWheelStore.setState(useWheelStore.getInitialState())
    }
    await button('Spin for free').click()
    // The result is known but not yet applied. Leaving earlier would test a request without a
    // response instead.
    await expect.poll(() => useWheelStore.getState().pending).not.toBeNull()
    await screen.unmount()
    // The store outlives the screen, so the new one finds the pending result and opens the prize
    // sheet without a spin.
    await openWheel()
    await collectPrize()
    expect(useWheelStore.getState().pending).toBeNull()
  },
)
