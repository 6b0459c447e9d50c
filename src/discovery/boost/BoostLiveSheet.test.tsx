import { MemoryRouter } from 'react-router'
import { beforeEach, expect, test } from 'vitest'
import { render } from 'vitest-browser-react'
import { usePrivacyStore } from '#/account/privacyStore'
import { HOUR } from '#/lib/time'
import { useWalletStore } from '#/rewards/walletStore'
import { setLocale } from '#/ui/i18n/locale'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { BoostLiveSheet } from './BoostLiveSheet'
import { useBoostLiveStore } from './boostLiveStore'
import '#/ui/theme.css'

const { signIn } = claimStandIn()

beforeEach(async () => {
  setLocale('en')
  await signIn()
})

test('the sheet explains a boost to users who never had one, and tells the others that theirs is over', async () => {
  useBoostLiveStore.getState().show()
  const screen = await render(<BoostLiveSheet />, { wrapper: MemoryRouter })
  await expect.element(screen.getByText('With a star: first among people nearby')).toBeVisible()
  useWalletStore.setState({ boostUntil: Date.now() - HOUR })
  await expect.element(screen.getByText(/Your time as a star is over/)).toBeVisible()
})

test('the sheet doesn’t promise that others see a hidden card first', async () => {
  useWalletStore.setState({ boostUntil: Date.now() + HOUR })
  useBoostLiveStore.getState().show()
  const screen = await render(<BoostLiveSheet />, { wrapper: MemoryRouter })
  await expect.element(screen.getByText('Shown first')).toBeVisible()
  usePrivacyStore.setState({ paused: true })
  await expect.element(screen.getByText('Your card is hidden')).toBeVisible()
  await expect.element(screen.getByText(/^First/)).not.toBeInTheDocument()
})
