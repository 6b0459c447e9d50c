import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { checkSanction } from '#/core/access/sanctionSheet'
import { setLocale } from '#/core/i18n/locale'
import { apiRequest } from '#/core/net/request/apiClient'
import { isWaiting } from '#/ui/navigation/interruptions/kinds'
import { setUserActivity, useSheetQueue } from '#/ui/navigation/interruptions/whenFree'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { SanctionSheet } from './SanctionSheet'
import '#/ui/theme.css'

const { signIn, script } = claimStandIn()
const requestCounts = () => apiRequest('/me/counts').catch(() => {})

test('a restriction is explained at once to a user who taps for what it forbids, and otherwise not during a match', async () => {
  setLocale('en')
  await signIn()
  await script('trouble', { on: 'GET /me/counts', status: 403, body: { error: 'sanctioned', sanction_id: 3, scope: 'post' }, times: 9 })
  await render(
    <MemoryRouter>
      <button type="button" onClick={() => checkSanction('post')}>
        Send
      </button>
      <SanctionSheet />
    </MemoryRouter>,
  )
  setUserActivity('play')
  await requestCounts()
  await expect.poll(() => isWaiting(useSheetQueue.getState(), 'restriction')).toBe(true)
  const sheet = page.getByRole('dialog')
  expect(sheet.query()).toBeNull()
  await page.getByRole('button', { name: 'Send' }).click()
  await expect.element(sheet).toBeVisible()
  await page.getByRole('button', { name: 'Got it' }).click()
  await expect.element(sheet).not.toBeInTheDocument()

  await requestCounts()
  setUserActivity('browse')
  await expect.element(sheet).toBeVisible()
})
