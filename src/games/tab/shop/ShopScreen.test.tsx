/*
 * Tests the shop against a scripted server, above all that an item is paid for exactly once, even
 * when answers get lost, the phone is offline or the item was bought elsewhere. Each test starts
 * with 1240 coins and only the default die and board, so the expected balances follow from the
 * prices: 790 after the die for 450, and 440 after the set for 800. The tests set up their
 * failures just before the tap that they should affect.
 */
import { createMemoryRouter, RouterProvider } from 'react-router'
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { serverIsoDay } from '#/core/clock/serverDay'
import { setLocale } from '#/core/i18n/locale'
import { apiRequest } from '#/core/net/request/apiClient'
import { useTokenStore } from '#/core/session/tokens'
import { useWornDice } from '#/games/dice/wornDice'
import { useLudoSet, wearLudoItem } from '#/games/ludo/stall/ludoLoadout'
import { useAdsConfigStore } from '#/rewards/ads/adsConfigStore'
import { CurrencySheet } from '#/rewards/wallet/CurrencySheet'
import { syncWallet, useWalletStore } from '#/rewards/walletStore'
import { touch } from '#/ui/kit/taps/finger.testing'
import { claimStandIn } from '../../../../dev/server/claimStandIn'
import { freeCoinsToday, setFreeCoinsToday } from './freeCoins'
import { ShopScreen } from './ShopScreen'
import '#/ui/theme.css'

const { signIn, script } = claimStandIn()
beforeEach(async () => {
  setLocale('en')
  localStorage.removeItem('kv.ads.freecoins')
  // Failures left over from the previous test have to end before the sign-in and the wallet
  // request, which they could otherwise hit.
  await script('endTroubles')
  await signIn()
  await syncWallet()
  wearLudoItem('dice', 'ivory')
  // Set after the wallet has been read, so that the answer can't replace it.
  useWalletStore.setState({ dice: ['ivory'], boards: ['default'] })
})

/**
 * With `?g=ludo` the shop opens at the Ludo stall, and without it at the market. The router is
 * returned for tests that check the address or go back.
 */
async function renderShop(path: string) {
  const element = (
    <>
      <ShopScreen />
      <CurrencySheet />
    </>
  )
  const router = createMemoryRouter([{ path: '*', element }], { initialEntries: [path] })
  await render(<RouterProvider router={router} />)
  return router
}
/**
 * `exact` makes a string match the whole label. Without it, "Use" would also find "Buy and use ·
 * 450 coins".
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const coins = () => useWalletStore.getState().coins

test('a die is bought once even if the response was lost, and is in use afterwards', async () => {
  await renderShop('/shop?g=ludo')
  await button(/Obsidian/).click()
  // `after` means that the server carries out the purchase and only its answer is lost, so a
  // simple repeat could charge twice.
  await script('trouble', { on: 'POST /games/cosmetics', drop: 'after' })
  await button('Buy and use · 450 coins').click()
  await expect.element(page.getByText('Obsidian is now in use.')).toBeVisible()
  expect(useWornDice.getState().id).toBe('obsidian')
  // Reads the balance from the server again, so that the check doesn't rest on the app's own sum.
  // A second charge would leave 340 instead of 790.
  await syncWallet()
  expect(coins()).toBe(790)
})

test('a die that was paid for without any response belongs to the user, and is paid once', async () => {
  await renderShop('/shop?g=ludo')
  await button(/Obsidian/).click()
  // The browser itself retries after a broken connection.
  await script('trouble', { on: 'POST /games/cosmetics', drop: 'after', times: 30 })
  await button('Buy and use · 450 coins').click()
  await expect.element(page.getByText('It went through: this is yours.')).toBeVisible()
  // After an unclear purchase the die isn't put on by itself. The user is told that it is theirs
  // and then chooses to use it.
  await button('Use').click()
  await expect.poll(() => useWornDice.getState().id).toBe('obsidian')
  await expect.poll(coins).toBe(790)
})

test('a set that was paid for without any response can be put on, even if the sets can’t be read at first', async () => {
  await renderShop('/shop')
  await button(/^Stone and shade set/).click()
  await script('trouble', { on: 'POST /games/sets/:id', drop: 'after', times: 30 })
  // Fails a single time, so the first attempt to read the sets goes wrong and a later one can
  // succeed.
  await script('trouble', { on: 'GET /games/sets', status: 500 })
  await button('Buy the set · 800 coins').click()
  await expect.element(page.getByText('It went through: this is yours.')).toBeVisible()
  await expect.poll(coins).toBe(440)
  await button('Use').click()
  // The set consists of the obsidian die and the quarry board, and both have to be worn.
  await expect.poll(() => [useWornDice.getState().id, useLudoSet.getState().boards]).toEqual(['obsidian', 'quarry'])
})

test('a set whose purchase got no response doesn’t seem too expensive while the app finds out whether it was paid', async () => {
  await renderShop('/shop')
  await button(/^Stone and shade set/).click()
  await script('trouble', { on: 'POST /games/sets/:id', drop: 'after', times: 30 })
  // Holds back the answer that tells the app what the user owns, which keeps it in the state of
  // not knowing whether the set was paid.
  await script('hold', { on: 'GET /games/me' })
  // On a slow machine, the app may read the sets again, and show that this one has been paid.
  await script('trouble', { on: 'GET /games/sets', status: 503, times: 99 })
  await button('Buy the set · 800 coins').click()
  // Waits until that request has arrived, so the checks below run while the question is still
  // open.
  await script('held')
  // The balance already lacks the 800 coins. Compared with the price, 440 would look like too
  // little, yet the button has to stay enabled.
  await expect.poll(coins).toBe(440)
  await expect.element(button('Buy the set · 800 coins')).toBeEnabled()
  // Lets the held request go on as well, so the app can now learn that the purchase went through.
  await script('endTroubles')
  await expect.element(page.getByText('It went through: this is yours.')).toBeVisible()
})

test('a die that was bought on another phone belongs to the user, and is paid once', async () => {
  await renderShop('/shop?g=ludo')
  await button(/Obsidian/).click()
  // Buys the die past the shop screen, which therefore still offers it for sale.
  await apiRequest('/games/cosmetics', { method: 'POST', json: { kind: 'dice', ref: 'obsidian' }, fireAndForget: true })
  await button('Buy and use · 450 coins').click()
  await expect.element(page.getByText('You’d already bought this. You weren’t charged again.')).toBeVisible()
  await button('Use').click()
  await expect.poll(() => useWornDice.getState().id).toBe('obsidian')
  await expect.poll(coins).toBe(790)
})

test('two quick taps on a die show it, but don’t buy it', async () => {
  await renderShop('/shop?g=ludo')
  const before = coins()
  const die = button(/Obsidian/)
  await expect.element(die).toBeVisible()
  const element = die.element()
  const at = Date.now()
  // The first touch lasts from 0 to 30 ms and the second from 90 to 120 ms, so the second lands
  // where the first has just opened the die.
  for (const later of [0, 90]) await (await touch(element, at + later)).lift(at + later + 30)
  await button('Buy and use · 450 coins').click()
  // If the second tap had bought the die, this one would only put it on.
  await expect.poll(coins).toBe(before - 450)
  expect(useWalletStore.getState().dice).toContain('obsidian')
})

test('the next user of this phone inherits neither worn items nor the number of watched videos', async () => {
  wearLudoItem('dice', 'obsidian')
  setFreeCoinsToday(3)
  // Signing in again makes a different user out of whoever holds the phone, which has to reset the
  // worn die and the count of 3 videos.
  await signIn()
  expect(useWornDice.getState().id).toBe('ivory')
  expect(localStorage.getItem('kv.ludo.dice')).toBeNull()
  expect(freeCoinsToday()).toBe(0)
})

test('while the balance is unknown, nothing counts as too expensive', async () => {
  // Fails 99 times, so that repeated requests don't get the balance either. The new sign-in is
  // needed because the one before the test has already read it.
  await script('trouble', { on: 'GET /me/wallet', status: 500, times: 99 })
  await signIn()
  // This 0 means "not known yet". Taken as a real balance, it would make the die for 450 coins
  // unaffordable.
  expect(coins()).toBe(0)
  await renderShop('/shop?g=ludo')
  await button(/Obsidian/).click()
  await button('Buy and use · 450 coins').click()
  await expect.element(page.getByText('Obsidian is now in use.')).toBeVisible()
})

test('without a connection nothing is sent or paid', async () => {
  await renderShop('/shop?g=ludo')
  await button(/Obsidian/).click()
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  // Besides the browser's offline flag, requests themselves fail too, with the kind of error that
  // `fetch` gives when there is no network.
  vi.spyOn(window, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'))
  await button('Buy and use · 450 coins').click()
  await expect.element(page.getByText('You’re offline. You weren’t charged.')).toBeVisible()
  // The same button must work again as soon as the connection is back, without opening the die
  // anew.
  vi.restoreAllMocks()
  await button('Buy and use · 450 coins').click()
  await expect.element(page.getByText('Obsidian is now in use.')).toBeVisible()
})

test('if the server says that the balance is too low, the user is told and can then try again', async () => {
  await renderShop('/shop?g=ludo')
  await button(/Obsidian/).click()
  // The app believes that it has 1240 coins, so only the server's refusal can stop this purchase.
  await script('trouble', { on: 'POST /games/cosmetics', status: 409, body: { error: 'insufficient_balance' } })
  await button('Buy and use · 450 coins').click()
  // By the app's own balance nothing is missing, so there is no real difference to show and the
  // dialog names 1 coin.
  const short = page.getByRole('dialog', { name: 'You’re 1 coin short' })
  await expect.element(short).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(short).not.toBeInTheDocument()
  await expect.element(button('Buy and use · 450 coins')).toBeVisible()
  expect(coins()).toBe(1240)
})

test('a set costs its own price, and all its items are put on', async () => {
  await renderShop('/shop')
  await button(/^Stone and shade set/).click()
  await button('Buy the set · 800 coins').click()
  await expect.element(page.getByText('Everything in the set is now in use.')).toBeVisible()
  expect([useWornDice.getState().id, useLudoSet.getState().boards]).toEqual(['obsidian', 'quarry'])
  // The arrays are compared in full, so an item added twice or a lost default item would fail
  // here.
  expect(useWalletStore.getState()).toMatchObject({ coins: 440, dice: ['ivory', 'obsidian'], boards: ['default', 'quarry'] })
})

test('a set isn’t offered if the items that the user lacks are cheaper separately', async () => {
  // With the die already owned, only the board is left to buy, and that costs less by itself than
  // the 800 coins for the set.
  await apiRequest('/games/cosmetics', {
    method: 'POST',
    changes: [],
    json: { kind: 'dice', ref: 'obsidian' },
    once: true,
  })
  await syncWallet()
  await renderShop('/shop')
  // Seeing another set first proves that the sets are loaded, so the missing one is really left
  // out and not just late.
  await expect.element(button(/^Evening set/)).toBeVisible()
  await expect.element(button(/^Stone and shade set/)).not.toBeInTheDocument()
})

test('the market leads to a stall and back, and the stall keeps its open shelf', async () => {
  const router = await renderShop('/shop')
  await button('All Ludo items').click()
  expect(router.state.location.search).toBe('?g=ludo')
  const boards = page.getByRole('tab', { name: /^Board/ })
  await boards.click()
  // Goes back to the market, which takes the stall off the screen. The open shelf has to survive
  // that.
  await router.navigate(-1)
  await expect.element(page.getByRole('heading', { name: 'Bazaar' })).toBeVisible()
  await button('All Ludo items').click()
  await expect.element(boards).toHaveAttribute('aria-selected', 'true')
})

test('videos earn coins until the daily limit is reached', async () => {
  // The stored form is the day, a bar and the count. One video of today against a limit of 2
  // leaves one more.
  localStorage.setItem('kv.ads.freecoins', `${serverIsoDay()}|1`)
  const offer = { enabled: true, chain: ['adivery'], reward: { dailyCap: 2, amount: 50 } }
  useAdsConfigStore.getState().set({ slots: { 'shop.freecoins': offer } })
  await renderShop('/shop')
  // No ad network is available here, so no video would be reported to the server.
  await expect.element(page.getByRole('heading', { name: 'Games' })).toBeVisible()
  await expect.element(button(/^50 free coins/)).not.toBeInTheDocument()

  // Without an account the phone adds the coins itself, so the row appears although no ad network
  // is there.
  useTokenStore.setState({ has: false })
  await expect.element(page.getByText('Watch a video · up to 1 more')).toBeVisible()
  await button(/^50 free coins/).click()
  await expect.element(page.getByText('Today’s free coins are gone')).toBeVisible()
  // The text is still shown, but the row no longer takes taps and so isn't a button.
  await expect.element(button(/^Today’s free coins are gone/)).not.toBeInTheDocument()
  // One video at 50 coins on top of 1240 makes 1290.
  expect(coins()).toBe(1290)
  expect(localStorage.getItem('kv.ads.freecoins')).toBe(`${serverIsoDay()}|2`)
})
