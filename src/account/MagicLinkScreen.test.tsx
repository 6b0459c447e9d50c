/*
 * Opens the screen of a sign-in link in a browser and checks when it signs in without asking. What
 * decides is whether a code was requested on this phone and whether somebody's data is there. The
 * first test leaves nobody signed in, and the second needs that, because an account on the phone
 * would bring up the question, too.
 */
import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { useSessionStore } from '#/core/session/sessionStore'
import { forgetSentCode, requestOtp } from '#/core/signIn/signInApi'
import { claimStandIn } from '../../dev/server/claimStandIn'
import { MagicLinkScreen } from './MagicLinkScreen'
import { useSignInPromptStore } from './signInPromptStore'

claimStandIn()

/** Follows the link of a new mail on a phone where nobody is signed in. */
async function followLink(email: string, isFromHere: boolean): Promise<void> {
  setLocale('en')
  await requestOtp({ channel: 'email', value: email })
  // Without the record of the request, the link looks like one that somebody else asked for.
  if (!isFromHere) forgetSentCode()
  await render(<MagicLinkScreen token={email} />, { wrapper: MemoryRouter })
}

test('a link that wasn’t requested on this phone signs in only after a question', async () => {
  await followLink('swindler@example.com', false)
  await expect.element(page.getByRole('heading', { name: 'Sign in with this link?' })).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Sign in with a code' })).toBeVisible()
  expect(useSessionStore.getState().userId).toBeNull()
})

test('a link that was requested here signs in at once, and the sheet that waits for its code closes', async () => {
  // Opened first, because a sheet that was never open would pass the last check.
  useSignInPromptStore.getState().show('manual')
  await followLink('sara@example.com', true)
  await expect.poll(() => useSessionStore.getState().identity?.value).toBe('sara@example.com')
  await expect.poll(() => useSignInPromptStore.getState().open).toBe(false)
})
