import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import { setLocale } from '#/core/i18n/locale'
import { useLinkQuestion } from '#/core/links/openUntrustedLink'
import { SIGNED_OUT, useSessionStore } from '#/core/session/sessionStore'
import { storeTokens } from '#/core/session/tokens'
import { followInvite } from '#/rewards/invites/followInvite'
import { useInviteSheet } from '#/rewards/invites/inviteSheetStore'
import { syncInvite, useInviteStore } from '#/rewards/invites/inviteStore'
import { useReferralStore } from '#/rewards/invites/referralStore'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { LinkQuestion } from './LinkQuestion'

const { signIn, script } = claimStandIn()

test('an invite code that was accepted offline is used once there is a connection', async () => {
  setLocale('en')
  // The inviter needs a code, too.
  await signIn()
  await syncInvite()
  // Must be read before the next sign-in, which makes the invited user the current one.
  const { code } = useInviteStore.getState()
  await signIn()
  await render(<LinkQuestion />, { wrapper: MemoryRouter })
  // Enough failures to outlast the repeated attempts until `endTroubles`.
  await script('trouble', { on: 'POST /me/referral/redeem', drop: 'before', times: 99 })
  useLinkQuestion.setState({ invite: code })
  await page.getByRole('button', { name: 'Use this code' }).click()
  await expect.poll(() => useInviteSheet.getState().open).toBe(true)
  // The sheet opens despite the failed request, but nothing may count as redeemed yet.
  expect(useInviteStore.getState().mine).toBeNull()
  await script('endTroubles')
  await expect.poll(() => useInviteStore.getState().mine).toMatchObject({ code })
})

test('a guest without an account is asked, too, and the code is used once they have one', async () => {
  setLocale('en')
  await signIn()
  await syncInvite()
  const { code } = useInviteStore.getState()
  // The session store alone isn't enough: `LinkQuestion` asks `hasSession`, which belongs to the
  // tokens.
  await storeTokens()
  useSessionStore.setState(SIGNED_OUT)
  useSessionStore.getState().enterAsGuest(null, null)
  await render(<LinkQuestion />, { wrapper: MemoryRouter })
  await followInvite(code)
  await page.getByRole('button', { name: 'Use this code' }).click()
  await expect.poll(() => useReferralStore.getState().code).toBe(code)
  await signIn()
  // Nothing was scheduled for retry in this case, so the test synchronizes the kept code itself.
  await syncInvite()
  expect(useInviteStore.getState().mine).toMatchObject({ code })
})
