import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import { useLinkQuestion } from '#/core/net/openFromOutside'
import { useInviteSheet } from '#/rewards/invites/inviteSheetStore'
import { syncInvite, useInviteStore } from '#/rewards/invites/inviteStore'
import { setLocale } from '#/ui/i18n/locale'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { LinkQuestion } from './LinkQuestion'

const { signIn, script } = claimStandIn()

test('an invite code that was accepted offline is used at the next start', async () => {
  setLocale('en')
  // The inviter needs a code, too.
  await signIn()
  await syncInvite()
  const { code } = useInviteStore.getState()
  await signIn()
  await render(<LinkQuestion />, { wrapper: MemoryRouter })
  // Set after both sign-ins, so only the redeeming of the code meets the trouble.
  await script('trouble', { on: 'POST /me/referral/redeem', drop: 'before', times: 99 })
  useLinkQuestion.setState({ invite: code })
  await page.getByRole('button', { name: 'Use this code' }).click()
  await expect.poll(() => useInviteSheet.getState().open).toBe(true)
  // The sheet opens although nothing was redeemed; `mine` is filled only by the sync that follows
  // `calm`.
  expect(useInviteStore.getState().mine).toBeNull()
  await script('calm')
  await syncInvite()
  expect(useInviteStore.getState().mine).toMatchObject({ code })
})
