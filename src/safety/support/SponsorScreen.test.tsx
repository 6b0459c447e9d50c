/*
 * Renders the sponsor screen in a browser, gives a tip from the local wallet, and then signs in to
 * check that the mounted screen reacts to the new session by itself.
 */
import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { useWalletStore } from '#/rewards/walletStore'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { SponsorScreen } from './SponsorScreen'
import '#/ui/theme.css'

const { signIn } = claimStandIn()
/**
 * A locator searches the page anew at each use, so this one serves both before and after the
 * sign-in.
 */
const tip = page.getByRole('button', { name: 'A cup of tea' })

test('without an account, the user can tip with local gems; with one there are no tips, because the server doesn’t support them', async () => {
  setLocale('en')
  // This tip costs 10 gems, so 15 leave the 5 that are expected below.
  useWalletStore.setState({ diamonds: 15 })
  await render(
    <MemoryRouter>
      <SponsorScreen />
    </MemoryRouter>,
  )
  await tip.click()
  await page.getByRole('dialog').getByRole('button', { name: 'Give it' }).click()
  await expect.poll(() => useWalletStore.getState().diamonds).toBe(5)
  await signIn()
  await expect.element(tip).not.toBeInTheDocument()
})
