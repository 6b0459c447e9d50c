import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-react'
import { HOUR } from '#/lib/time'
import { useWalletStore } from '#/rewards/walletStore'
import { setLocale } from '#/ui/i18n/locale'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { BoostLiveSheet } from './BoostLiveSheet'
import { useBoostLiveStore } from './boostLiveStore'
import '#/ui/theme.css'

const { signIn } = claimStandIn()

test('who never was a star is told what one does, and only who was hears that it is over', async () => {
  setLocale('en')
  await signIn()
  useBoostLiveStore.getState().show()
  const screen = await render(<BoostLiveSheet />, { wrapper: MemoryRouter })
  await expect.element(screen.getByText('With a star: first among people nearby')).toBeVisible()
  useWalletStore.setState({ boostUntil: Date.now() - HOUR })
  await expect.element(screen.getByText(/Your time as a star is over/)).toBeVisible()
})
