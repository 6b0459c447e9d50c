import { MemoryRouter } from 'react-router'
import { beforeEach, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { storeTokens } from '#/core/net/tokens'
import { setLocale } from '#/ui/i18n/locale'
import { currentAlert } from '#/ui/kit/alertStore'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { WinSheet } from '../celebrations/WinSheet'
import { useWinStore } from '../celebrations/winStore'
import { useWalletStore } from '../walletStore'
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
  useWalletStore.setState({ ...useWalletStore.getInitialState(), diamonds: 7, coins: 100 })
  useLedgerStore.getState().clear()
})

test('all gems become coins, which is celebrated and written down', async () => {
  await open()
  await swap().click()
  const slider = page.getByRole('slider', { name: 'Number of gems' })
  await expect.element(slider).toHaveAttribute('max', '7')
  ;(slider.element() as HTMLElement).focus()
  await userEvent.keyboard('{End}')
  await page.getByRole('button', { name: 'Swap 7 gems' }).click()
  await expect.element(page.getByRole('dialog', { name: '70 coins added' })).toBeVisible()
  expect(useWalletStore.getState()).toMatchObject({ diamonds: 0, coins: 170 })
  expect(useLedgerStore.getState().entries).toMatchObject([{ kind: 'exchange', amount: 70, currency: 'coin' }])
})

test('without gems there is nothing to choose', async () => {
  useWalletStore.setState({ diamonds: 0 })
  await open()
  await swap().click()
  expect(currentAlert()?.id).toBe('swap-empty')
  await expect.element(page.getByRole('slider')).not.toBeInTheDocument()
})

test('with an account the exchange says that it isn’t possible yet, and the balances are the server’s', async () => {
  await claimStandIn().signIn()
  await open()
  await expect.element(page.getByText('Not possible yet, coming soon')).toBeVisible()
  await expect.element(swap()).not.toBeInTheDocument()
  await expect.poll(() => useWalletStore.getState().coins).toBe(1240)
})

test.each([
  { wallet: { used: 4 }, says: '6 cards left' },
  { wallet: { used: 10 }, refillsIn: 90_000, says: '2 min to the next cards' },
  { wallet: { videos: 6 }, says: 'That’s all the videos for now. They’re back with the next cards' },
  { wallet: { videos: 4 }, says: 'You can watch 2 more videos for more cards' },
  { wallet: { gold: true }, says: 'Unlimited cards' },
])('the cards of the batch: $says', async ({ wallet, refillsIn, says }) => {
  useWalletStore.setState({ ...wallet, refillAt: refillsIn ? Date.now() + refillsIn : null })
  await open()
  await expect.element(page.getByText(says)).toBeVisible()
})
