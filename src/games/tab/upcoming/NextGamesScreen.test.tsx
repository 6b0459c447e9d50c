import { MemoryRouter } from 'react-router'
import { beforeEach, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { useStoreSheet } from '#/rewards/wallet/storeSheet'
import { useWalletStore } from '#/rewards/walletStore'
import { claimStandIn } from '../../../../dev/server/claimStandIn'
import { NextGamesScreen } from './NextGamesScreen'
import { useNextGamesStore } from './nextGamesStore'
import '#/ui/theme.css'

const { signIn, script } = claimStandIn()
const button = (name: string | RegExp) => page.getByRole('button', { name })

beforeEach(async () => {
  setLocale('en')
  await loadTexts()
  await signIn()
  useWalletStore.setState({ coins: 60 })
  await render(<NextGamesScreen />, { wrapper: MemoryRouter })
})

test('the user can send coins to a game, and sees a refusal', async () => {
  // The wallet's route gives the same 60 coins as the store, so reading the balance from the
  // server doesn't change what is missing.
  await script('trouble', { on: 'GET /me/wallet', status: 200, body: { coins: 60, diamonds: 0, gold_until: null } })
  await button(/^Mafia/).click()
  await button('Send coins').click()
  await button('100').click()
  await button('Send 100 coins').click()
  // 100 coins with a balance of 60 leaves 40 to be bought.
  await expect.poll(() => useStoreSheet.getState().reason).toEqual({ kind: 'short', need: 40 })
  // The sheet of the store has said it, and the balance may grow there.
  await expect.element(button('Send 100 coins')).toBeEnabled()
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument()
  // An amount the balance covers, so this attempt gets as far as the server, where the refusal
  // waits.
  await button('20').click()
  await script('trouble', { on: 'POST /games/next/:id/pledge', status: 409 })
  await button('Send 20 coins').click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('This isn’t possible')
  // The refusal applied to one request, so the same button succeeds now without the amount being
  // selected again.
  await button('Send 20 coins').click()
  await expect.element(page.getByRole('heading', { name: '20 coins sent' })).toBeVisible()
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click()
  // The user's own coins are shown over the picture and come before the title, so the name of the
  // card's button now begins with them.
  await expect.element(button(/^20 coins Mafia/)).toBeVisible()
})

test('coins that are still being sent when the sheet opens again are shown there, and are sent once', async () => {
  const on = 'POST /games/next/:id/pledge'
  const openToPay = async () => {
    await button(/^Mafia/).click()
    await button('Send coins').click()
  }
  await script('hold', { on })
  await openToPay()
  await button('Send 50 coins').click()
  await script('held', { on })
  // Closes the sheet while the request is still held, so the outcome arrives after the sheet has
  // been reset and opened again.
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  await openToPay()
  // The sheet is new, but the store still says that coins are being sent, which blocks a second
  // payment.
  await expect.element(button('Send 50 coins')).toBeDisabled()
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument()
  await script('letGo')
  // The outcome reaches the reopened sheet because it shows the same game, and it moves on to the
  // confirmation by itself.
  await expect.element(page.getByRole('heading', { name: '50 coins sent' })).toBeVisible()
  expect(useNextGamesStore.getState().rows.map(({ mine }) => mine.coins)).toContain(50)
})

test('a sheet that opens again says if it isn’t known whether the earlier coins were sent', async () => {
  const on = 'POST /games/next/:id/pledge'
  await button(/^Mafia/).click()
  await button('Send coins').click()
  await button('20').click()
  await script('hold', { on, drop: 'after' })
  // Repeated requests lose their responses too, so the app can't find out by trying again whether
  // the coins arrived.
  await script('trouble', { on, drop: 'after', times: 30 })
  await button('Send 20 coins').click()
  await script('held', { on })
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  await button(/^Mafia/).click()
  await button('Send coins').click()
  await script('letGo')
  // The reopened sheet had 50 selected. The outcome of the earlier payment sets it back to 20, the
  // amount the warning is about.
  await expect.element(page.getByRole('alert')).toHaveTextContent('you only pay once')
  await expect.element(button('Send 20 coins')).toBeEnabled()
  // Ends those of the 30 scripted troubles that weren't used up.
  await script('endTroubles')
})

test('a double tap on the way to the payment pays nothing', async () => {
  await button(/^Mafia/).click()
  // The sheet must have stopped moving, or the first tap doesn't count.
  await button('Send coins').click({ trial: true })
  // `force` skips the checks before the click, so the second tap falls where the payment button
  // has just replaced “Send coins”.
  await button('Send coins').dblClick({ force: true })
  // This button shows that the first tap did lead to the payment. That nothing is busy shows that
  // the second one sent no coins.
  await expect.element(button('Send 50 coins')).toBeEnabled()
  expect(useNextGamesStore.getState().busy).toBeNull()
})

test('a game in development shows its description, but accepts no coins', async () => {
  await button(/^Being built/).click()
  await expect.element(page.getByRole('dialog', { name: 'Hokm' })).toHaveTextContent('first to seven tricks')
  await expect.element(button('Send coins')).not.toBeInTheDocument()
})

test('a new idea appears among the user’s own', async () => {
  await button('Suggest a game').click()
  const send = button('Send')
  await page.getByLabelText('Game name').fill('Charades')
  // With its two leading spaces this has 11 characters, and 9 without them. The button must stay
  // disabled, so padding doesn't help a short description.
  await page.getByLabelText('How is it played').fill('  too short')
  await expect.element(send).toBeDisabled()
  await page.getByLabelText('How is it played').fill('One acts, the others guess')
  await send.click()
  await expect.element(page.getByText('Your idea is in')).toBeVisible()
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click()
  // The title and the status are separate elements, so their texts join without a space here.
  await expect.element(page.getByRole('region', { name: 'Your ideas' })).toHaveTextContent('CharadesIn review')
})
