import { MemoryRouter } from 'react-router'
import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { render } from 'vitest-browser-react'
import { usePrivacyStore } from '#/account/privacyStore'
import { setLocale } from '#/core/i18n/locale'
import { useReachability } from '#/core/net/connection/reachability'
import { HOUR } from '#/lib/time'
import { useWalletStore } from '#/rewards/walletStore'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { BoostLiveSheet } from './BoostLiveSheet'
import { useBoostLiveStore } from './boostLiveStore'
import '#/ui/theme.css'

const { signIn, script } = claimStandIn()

beforeEach(async () => {
  setLocale('en')
  await signIn()
})

test('the sheet explains a boost to users who never had one, and tells the others that theirs is over', async () => {
  useBoostLiveStore.getState().show()
  const screen = await render(<BoostLiveSheet />, { wrapper: MemoryRouter })
  await expect.element(screen.getByText('With a star: among the first nearby')).toBeVisible()
  useWalletStore.setState({ boostUntil: Date.now() - HOUR })
  await expect.element(screen.getByText(/Your time as a star is over/)).toBeVisible()
})

test('if the numbers of a star can’t be loaded, the sheet doesn’t say that nobody came', async () => {
  await script('trouble', { on: 'GET /me/boost', status: 503, times: 99 })
  onTestFinished(() => void script('endTroubles'))
  useWalletStore.setState({ boostUntil: Date.now() + HOUR })
  useBoostLiveStore.getState().show()
  const screen = await render(<BoostLiveSheet />, { wrapper: MemoryRouter })
  await expect.element(screen.getByRole('button', { name: 'Try again' })).toBeVisible()
  expect(screen.getByText('No visits to show yet').query()).toBeNull()
  useWalletStore.setState({ boostUntil: Date.now() - HOUR })
  await expect.element(screen.getByText('Shown earlier')).not.toBeInTheDocument()
  expect(screen.getByText(/Your time as a star is over/).query()).toBeNull()
})

test('the sheet doesn’t promise that others see a hidden card first', async () => {
  useWalletStore.setState({ boostUntil: Date.now() + HOUR })
  useBoostLiveStore.getState().show()
  const screen = await render(<BoostLiveSheet />, { wrapper: MemoryRouter })
  await expect.element(screen.getByText('Shown earlier')).toBeVisible()
  usePrivacyStore.setState({ paused: true })
  await expect.element(screen.getByText('Your card is hidden')).toBeVisible()
  await expect.element(screen.getByText(/^Among the first/)).not.toBeInTheDocument()
})

test('offline, the sheet doesn’t say that a card is hidden that others still see', async () => {
  useWalletStore.setState({ boostUntil: Date.now() + HOUR })
  useBoostLiveStore.getState().show()
  const screen = await render(<BoostLiveSheet />, { wrapper: MemoryRouter })
  await expect.element(screen.getByText(/^Among the first/)).toBeVisible()
  await script('trouble', { on: 'PATCH /me/settings', drop: 'before', times: 99 })
  onTestFinished(() => void script('endTroubles'))
  useReachability.setState({ isUnreachable: true })
  usePrivacyStore.setState({ paused: true })
  await expect.element(screen.getByText('Your card will be hidden once you’re online')).toBeVisible()
})
