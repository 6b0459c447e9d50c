import { expect, test } from 'vitest'
import { render } from 'vitest-browser-react'
import { useAccountStore } from '#/core/access/accountStore'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { BanScreen } from './BanScreen'

const { script } = claimStandIn()

test('an appeal that fails to send shows an error and stays in the form; one that is sent replaces the form', async () => {
  useAccountStore.setState({ banned: { at: 1, reason: 'spam', until: null, appealToken: 'token' } })
  const screen = await render(<BanScreen />)
  const send = screen.getByRole('button', { name: 'Send appeal' })
  const field = screen.getByRole('textbox')
  await field.fill(`${'x'.repeat(19)}   `)
  await expect.element(send).toBeDisabled()
  await field.fill('x'.repeat(20))

  await script('trouble', { on: 'POST /me/appeals', status: 503, times: 3 })
  await send.click()
  await expect.element(screen.getByRole('alert')).toBeVisible()
  await expect.element(field).toHaveValue('x'.repeat(20))

  // The app may end before the answer, and there is only one appeal.
  await script('hold', { on: 'POST /me/appeals' })
  await send.click()
  await script('held', { on: 'POST /me/appeals' })
  expect(useAccountStore.getState().banned?.appeal).toBeFalsy()
  await script('letGo')
  await expect.element(screen.getByText('We have your appeal and are looking into it.')).toBeVisible()
  expect(field.query()).toBeNull()
})

test('a signed-out user who tried to enter a closed account gets back to the sign-in', async () => {
  useAccountStore.setState({ banned: { at: 1, reason: 'spam', until: null, appealToken: 'token' } })
  const screen = await render(<BanScreen />)
  await screen.getByRole('button', { name: 'Back to sign-in' }).click()
  expect(useAccountStore.getState().banned).toBeNull()
})
