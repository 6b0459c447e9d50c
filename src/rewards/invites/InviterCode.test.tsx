import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { translate } from '#/core/i18n/translate'
import { useLinkQuestion } from '#/core/links/openUntrustedLink'
import { parseTypedUrl } from '#/core/links/parseTypedUrl'
import { usePersonSheet } from '#/people/personSheetStore'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { followInvite } from './followInvite'
import { InviterCode } from './InviterCode'
import { referralLink } from './inviteLinks'
import { openCodeEntry, useInviteSheet } from './inviteSheetStore'
import { hydrateInvite, useInviteStore } from './inviteStore'
import { redeemCode, redeemHeldCode, useReferralStore } from './referralStore'

const { signIn, script } = claimStandIn({ town: true })

// The texts must be loaded before anything renders, because the tests find elements by their
// English words. Hydration comes after signing in, since it reads the data of that user.
beforeEach(async () => {
  setLocale('en')
  await loadTexts()
  await signIn()
  await hydrateInvite()
})

test('a new user enters the code of the friend who invited them, and sees which conditions are missing', async () => {
  await render(<InviterCode />)
  await page.getByRole('button', { name: 'Have an invite code?' }).click()
  const field = page.getByRole('textbox', { name: 'Enter a code' })
  const save = page.getByRole('button', { name: 'Save the code' })
  // `fill` replaces the earlier entry, so the calls can follow one another in the same open field.
  const expectAnswer = async (code: string, answer: string) => {
    await field.fill(code)
    await save.click()
    await expect.element(page.getByText(answer)).toBeVisible()
  }
  await expectAnswer('ab', 'That doesn’t look like a code')
  await expectAnswer('nobody1', 'No such code')
  // The error is scripted for three calls. The plain save further down relies on these being used
  // up.
  await script('trouble', { on: 'POST /me/referral/redeem', status: 503, times: 3 })
  await expectAnswer('negar-k', translate('en', 'failure.busy'))
  // Nothing is typed again here: after a failure the field keeps its code, so a second press is
  // enough.
  await save.click()
  await expect.element(page.getByText('Reward not here yet')).toBeVisible()
  // Typed as "negar-k", the code comes back in capitals and without the hyphen.
  await expect.element(page.getByText('NEGARK')).toBeVisible()
  await expect.element(page.getByText('Level 1 of 6')).toBeVisible()
})

test('a kept code that the server refuses makes room for another one', async () => {
  const refuseCode = (error: string) => script('trouble', { on: 'POST /me/referral/redeem', status: 403, body: { error } })
  // Holds a code as if it came from a link, without sending it yet.
  useReferralStore.getState().capture('NEGARK', 'link')
  // This refusal keeps the code, so the waiting message must remain.
  await refuseCode('sanctioned')
  await redeemHeldCode()
  await render(<InviterCode />)
  await expect.element(page.getByText('NEGARK')).toBeVisible()
  // This one gives the code up, and the entry button returns.
  await refuseCode('closed')
  await redeemHeldCode()
  await expect.element(page.getByRole('button', { name: 'Have an invite code?' })).toBeVisible()
})

test('the notice about a mistyped code leads to the open field', async () => {
  // Has to run before rendering, because CodeEntry reads the flag only for its initial state.
  openCodeEntry()
  await render(<InviterCode />)
  await expect.element(page.getByRole('textbox', { name: 'Enter a code' })).toHaveFocus()
  // The store outlives the test, so the request to open the field is taken back.
  useInviteSheet.getState().hide()
})

test('an invitation copied from the app can be pasted, and the result scrolls into view', async () => {
  await page.viewport(360, 640)
  // The filler takes 250 of the 300 px, so the result would be cut off unless the component
  // scrolls.
  await render(
    <div style={{ height: 300, overflow: 'auto' }}>
      <div style={{ height: 250 }} />
      <InviterCode />
    </div>,
  )
  await page.getByRole('button', { name: 'Have an invite code?' }).click()
  // The clipboard holds the full message with its link, from which only the code may end up in the
  // field.
  vi.spyOn(navigator.clipboard, 'readText').mockResolvedValue(`${translate('en', 'invite.text')} ${referralLink('NOBODY1', null)}`)
  await page.getByRole('button', { name: 'Paste' }).click()
  await expect.element(page.getByRole('textbox', { name: 'Enter a code' })).toHaveValue('NOBODY1')
  await page.getByRole('button', { name: 'Save the code' }).click()
  // A ratio of 1 demands that the whole message is visible, not just its edge.
  await expect.element(page.getByText('No such code')).toBeInViewport({ ratio: 1 })
})

test('an invite link asks only users who can still use its code', async () => {
  // Clears both possible results first, so that the returned pair shows what this one call did.
  const openInvite = async (code: string) => {
    useLinkQuestion.setState({ invite: null })
    useInviteSheet.setState({ open: false })
    await followInvite(code)
    return { asked: useLinkQuestion.getState().invite, explained: useInviteSheet.getState().open }
  }
  expect(await openInvite('NEGARK')).toEqual({ asked: 'NEGARK', explained: false })
  // The user's own code can't be redeemed, so the sheet opens instead of the question.
  expect(await openInvite(useInviteStore.getState().code)).toEqual({ asked: null, explained: true })
  await redeemCode('NEGARK', 'link')
  // Brings the new invitation into the invite store, so that the next link is judged by it.
  await hydrateInvite()
  expect(await openInvite('OTHER1')).toEqual({ asked: null, explained: true })
  // A member who taps a friend's link finds that friend.
  useInviteSheet.setState({ open: false })
  // With a username in the link, the person's sheet is expected and the invite sheet stays closed.
  const place = parseTypedUrl(referralLink('OTHER1', 'negar_k'))
  if (place && 'invite' in place) await followInvite(place.invite, place)
  expect([usePersonSheet.getState().person?.username, useInviteSheet.getState().open]).toEqual(['negar_k', false])
})
