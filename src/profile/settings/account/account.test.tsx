/*
 * Tests the sheets for username, account and deletion in a real browser against a test server that
 * can be told to fail. Each test starts in English with a newly created account, then changes the
 * shared stores to get the situation it needs. Many of them cover unclear outcomes, such as a busy
 * server, a lost response or a merge. The session sync and the app restart are mocks, so the tests
 * can count their calls. State that outlives a test, such as server troubles, unsent data and the
 * farewell shown, is reset through onTestFinished.
 */
import { MemoryRouter } from 'react-router'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import { UsernameSheet } from '#/account/UsernameSheet'
import { setLocale } from '#/core/i18n/locale'
import { provideUnsentData } from '#/core/session/leaving'
import { provideSessionSync } from '#/core/session/resync'
import { SIGNED_OUT, useSessionStore } from '#/core/session/sessionStore'
import { requestOtp, verifyOtp } from '#/core/signIn/signInApi'
import { setAnalyticsSink } from '#/lib/analytics'
import { unsentPostDrafts, useDraftsStore } from '#/posts/compose/draftsStore'
import { useWalletStore } from '#/rewards/walletStore'
import { claimStandIn } from '../../../../dev/server/claimStandIn'
import { FarewellHost } from '../FarewellHost'
import { playFarewell, useFarewell } from '../farewell'
import { AccountSheet } from './AccountSheet'
import { DeleteAccountSheet } from './DeleteAccountSheet'

/**
 * vi.mock is moved above the imports, so its factory can only use a variable that was created
 * there too, which vi.hoisted does.
 */
const restartApp = vi.hoisted(() => vi.fn())
vi.mock('#/core/session/restartApp', () => ({ restartApp }))

/**
 * `trouble` makes the server misbehave for one kind of request: with a status, a delay or a
 * dropped response, and for as many times as given. `endTroubles` stops that.
 */
const { script } = claimStandIn()
/**
 * Both mocks serve the whole file, and nothing here clears their calls between tests. The count of
 * 1 that the merge test expects holds only while no earlier test causes a resync.
 */
const resync = vi.fn(async () => {})
const refresh = vi.fn(async () => {})
provideSessionSync({ resync, refresh })

/**
 * Goes through the real request and verification, so the server knows the account. The returned id
 * lets the merge test recognize which account it ended up in.
 */
async function signInWithCode(value: string): Promise<string> {
  const identity = { channel: 'email', value } as const
  await requestOtp(identity)
  const entered = await verifyOtp(identity, '12345')
  if (!entered.ok) throw new Error('the sign-in failed')
  return entered.userId
}
beforeEach(async () => {
  setLocale('en')
  useSessionStore.setState(SIGNED_OUT)
  // A random address means a new account, so a username saved in one test doesn't belong to the
  // user of the next.
  await signInWithCode(`${crypto.randomUUID()}@example.com`)
})

test('a busy server shows neither as a taken username nor as a wrong code', async () => {
  const close = vi.fn()
  await render(<UsernameSheet open onClose={close} />)
  const field = page.getByRole('textbox', { name: 'Username' })
  const save = page.getByRole('button', { name: 'Save', exact: true })
  // Three characters with the blank, but the message for fewer than 3 is expected, so the blank
  // must not count.
  await field.fill('a b')
  await expect.element(page.getByText('Too short. Use at least 3 characters.')).toBeVisible()
  await field.fill('Nice_Name')
  await expect.element(page.getByText('This username is available')).toBeVisible()
  await script('trouble', { on: 'PATCH /me/username', status: 503, times: 3 })
  await save.click()
  await expect.element(page.getByText('Wait a moment and try again.', { exact: false })).toBeVisible()
  // The sheet closes only after a successful save. Here the typed name must survive, since the
  // same button saves it once the troubles end.
  expect(close).not.toHaveBeenCalled()
  await script('endTroubles')
  await save.click()
  await expect.poll(() => close).toHaveBeenCalledOnce()
})

test('while a username is being saved, no other one can be chosen, for which its response would show', async () => {
  onTestFinished(() => void script('endTroubles'))
  // The delay leaves a second in which the locked field and the disabled offers can be observed.
  // The 409 then shows up as "taken", and the field must be editable again.
  await script('trouble', { on: 'PATCH /me/username', status: 409, delayMs: 1000 })
  await render(<UsernameSheet open onClose={() => {}} />)
  const field = page.getByRole('textbox', { name: 'Username' })
  await field.fill('quiet_name')
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  await expect.element(field).toHaveAttribute('readonly')
  await expect.element(page.getByRole('button', { name: /@nova/ })).toBeDisabled()
  await expect.element(page.getByText('taken', { exact: false })).toBeVisible()
  await expect.element(field).not.toHaveAttribute('readonly')
})

test('the Enter key saves a free username, but buys none', async () => {
  const close = vi.fn()
  // More than the price of 300, so a purchase wouldn't fail for lack of gems. Only the handling of
  // the Enter key can prevent it.
  useWalletStore.setState({ diamonds: 500 })
  const calls = vi.spyOn(window, 'fetch')
  onTestFinished(() => calls.mockRestore())
  await render(<UsernameSheet open onClose={close} />)
  const field = page.getByRole('textbox', { name: 'Username' })
  await field.fill('nova')
  await expect.element(page.getByRole('button', { name: 'Buy for 300 gems' })).toBeEnabled()
  await userEvent.keyboard('{Enter}')
  // Follows the ignored Enter in the same sheet, which shows that the key still works for a name
  // that costs nothing.
  await field.fill('free_name')
  await expect.element(page.getByText('This username is available')).toBeVisible()
  await userEvent.keyboard('{Enter}')
  await expect.poll(() => close).toHaveBeenCalledOnce()
  expect(useSessionStore.getState().username).toBe('free_name')
  // Buying uses `/me/handle` and saving uses `/me/username`, so an empty list proves that no
  // purchase was even tried.
  expect(calls.mock.calls.filter(([url]) => String(url).endsWith('/me/handle'))).toEqual([])
})

test('a special username can’t be bought with too few gems', async () => {
  const close = vi.fn()
  // 180 gems short of the price of 300. The button can still be tapped, but the sheet must stay
  // open and the username unchanged.
  useWalletStore.setState({ diamonds: 120 })
  const before = useSessionStore.getState().username
  await render(<UsernameSheet open onClose={close} />)
  await page.getByRole('button', { name: /@nova/ }).click()
  await page.getByRole('button', { name: 'Buy for 300 gems' }).click()
  expect(close).not.toHaveBeenCalled()
  expect(useSessionStore.getState().username).toBe(before)
})

test('a username that was paid for without a response isn’t too expensive at the next tap', async () => {
  const close = vi.fn()
  useWalletStore.setState({ diamonds: 500 })
  // The purchase takes effect, but its response is lost. The high count keeps repeated requests
  // from getting an answer either.
  await script('trouble', { on: 'POST /me/handle', drop: 'after', times: 99 })
  // Reading the account would reveal that the purchase worked, so that fails too and the outcome
  // stays unknown.
  await script('trouble', { on: 'GET /me', status: 503, times: 99 })
  onTestFinished(() => void script('endTroubles'))
  await render(<UsernameSheet open onClose={close} />)
  await page.getByRole('textbox', { name: 'Username' }).fill('nova')
  const buy = page.getByRole('button', { name: 'Buy for 300 gems' })
  await buy.click()
  await expect.element(page.getByText('It may have gone through', { exact: false })).toBeVisible()
  await script('endTroubles')
  await script('trouble', { on: 'POST /me/handle', status: 200, body: { diamonds: 0 } })
  // The balance without the price has been read.
  useWalletStore.setState({ diamonds: 0 })
  // With 0 gems, a new purchase at 300 would be refused. The second tap must therefore count as a
  // repeat of the first, which the server now confirms.
  await buy.click()
  await expect.poll(() => close).toHaveBeenCalledOnce()
  expect(useSessionStore.getState().username).toBe('nova')
})

test('a username that was paid for without a response isn’t taken once the account can be read', async () => {
  useWalletStore.setState({ diamonds: 500 })
  await script('trouble', { on: 'POST /me/handle', drop: 'after', times: 99 })
  await script('trouble', { on: 'GET /me', status: 503, times: 99 })
  onTestFinished(() => void script('endTroubles'))
  // Does what reading the account would do after the purchase: the session gets the new username,
  // although the buying request itself had no answer.
  refresh.mockImplementationOnce(async () => useSessionStore.getState().setUsername('shab'))
  await render(<UsernameSheet open onClose={() => {}} />)
  const field = page.getByRole('textbox', { name: 'Username' })
  await field.fill('shab')
  await page.getByRole('button', { name: /^Buy for/ }).click()
  await expect.poll(() => useSessionStore.getState().username).toBe('shab')
  // Typing another name and coming back makes the sheet judge "shab" afresh. As it is now the
  // user's own, the neutral hint must appear instead of an error.
  await field.fill('other_name')
  await field.fill('shab')
  await expect.element(page.getByText('3 to 20 letters', { exact: false })).toBeVisible()
  await expect.element(field).not.toHaveAttribute('aria-invalid', 'true')
})

test('adding the email address of another account signs the user in to that account and reloads everything', async () => {
  // The other account has to exist on the server first. Signing out in between makes the second
  // sign-in create a separate account instead of continuing with this one.
  const other = await signInWithCode('other@example.com')
  useSessionStore.setState(SIGNED_OUT)
  await signInWithCode('mine@example.com')
  await render(<AccountSheet open onClose={() => {}} />, { wrapper: MemoryRouter })
  await page.getByRole('button', { name: /Email/ }).click()
  // The capital letter and the blank at the end must not hide that this is the other account's
  // address. The browser strips the blank in an email field, so the later check finds the text
  // without it.
  await page.getByRole('textbox', { name: 'Email address' }).fill('Other@example.com ')
  onTestFinished(() => provideUnsentData(async () => []))
  // One source must be left out of the question and one must be listed, so both kinds are
  // provided.
  provideUnsentData(async () => [unsentPostDrafts, { called: 'leave.chats', count: () => 2 }])
  const video = { id: 'm', kind: 'video', cover: '', url: 'blob:mine' } as const
  // With a real draft present, the missing word "draft" in the question means that it was left out
  // on purpose, not that there was none.
  await useDraftsStore.getState().save({ id: 'along', at: 1, items: [video], caption: '', tags: [] })
  await page.getByRole('button', { name: 'Continue' }).click()
  // Local drafts of posts move to the other account, so they aren't mentioned.
  const question = page.getByRole('dialog', { name: 'Add this email?' })
  await expect.element(question.getByText('yours becomes part of that one for good', { exact: false })).toBeVisible()
  await expect.element(question.getByText('2 unfinished messages')).toBeVisible()
  expect(question.element().textContent).not.toMatch(/draft/)
  // Cancelling must lead back to the form with the address still in it, from where the same
  // question can be opened again.
  await question.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(question).not.toBeInTheDocument()
  await expect.element(page.getByRole('textbox', { name: 'Email address' })).toHaveValue('Other@example.com')
  await page.getByRole('button', { name: 'Continue' }).click()
  await question.getByRole('button', { name: 'Continue' }).click()
  const code = page.getByRole('textbox', { name: 'Verification code' })
  await code.fill('999999')
  await expect.element(page.getByText('Wrong code')).toBeVisible()
  // Enough failures to make one check fail in spite of automatic repeats, but few enough that "Try
  // again" gets through without `endTroubles`.
  await script('trouble', { on: 'POST /me/channel/verify', status: 503, times: 3 })
  await code.fill('123456')
  await expect.element(page.getByText('That didn’t work just now.', { exact: false })).toBeVisible()
  // A failed check must not reload anything, because the accounts haven't been merged yet.
  expect(resync).not.toHaveBeenCalled()
  // The code wasn't checked, so it is still there.
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.poll(() => resync.mock.calls.length).toBe(1)
  // The id is that of the account created first, so the user has moved there and not the other way
  // round.
  expect(useSessionStore.getState()).toMatchObject({ userId: other, identity: { value: 'other@example.com' } })
  await expect.element(page.getByText('ot•••@example.com')).toBeVisible()
  // The draft was saved under the first account, so finding it here, video included, shows that
  // the merge didn't discard it.
  await expect.poll(() => useDraftsStore.getState().drafts).toMatchObject([{ id: 'along', items: [video] }])
})

test.each([
  ['no address', null, 'Sign out', 'Only your username and password bring you back. If you', 'Sign out'],
  ['only a number', { channel: 'phone', value: '989123456789' }, 'Remove account', 'Add a recovery email first', 'Add a recovery email'],
] as const)('a user with %s learns before leaving how they can come back', async (_, identity, way, warning, button) => {
  // In the first row `identity` is null, which makes `known` null too: signing out then warns
  // about the password. In the second row the phone knows the account, so "Remove account" is
  // offered, and the number without a recovery address leads to the stronger warning.
  useSessionStore.setState({ identity, known: identity && { name: '', photo: null, masked: '', identity } })
  await render(<AccountSheet open onClose={() => {}} />, { wrapper: MemoryRouter })
  await page.getByRole('button', { name: way }).click()
  await expect.element(page.getByRole('alert')).toHaveTextContent(warning)
  await expect.element(page.getByRole('button', { name: button, exact: true })).toBeVisible()
})

test('a user with only a number is asked for a recovery email before they delete their account, and learns what is lost', async () => {
  useSessionStore.setState({ identity: { channel: 'phone', value: '989123456789' } })
  onTestFinished(() => provideUnsentData(async () => []))
  // The form must name what is lost, so a source reports 2 drafts without any being saved.
  provideUnsentData(async () => [{ called: 'leave.drafts', count: () => 2 }])
  await render(<DeleteAccountSheet open onClose={() => {}} />)
  await expect.element(page.getByText('2 post drafts')).toBeVisible()
  await page.getByRole('button', { name: 'Add a recovery email' }).click()
  // An unused address belongs to no other account, so nothing is merged. After a merge the
  // deletion form would be asked to close instead of coming back.
  await page.getByRole('textbox', { name: 'Email address' }).fill(`${crypto.randomUUID()}@example.com`)
  await page.getByRole('button', { name: 'Continue' }).click()
  await page.getByRole('dialog', { name: 'Add this email?' }).getByRole('button', { name: 'Continue' }).click()
  await page.getByRole('textbox', { name: 'Verification code' }).fill('123456')
  await expect.element(page.getByRole('dialog', { name: 'Delete account' })).toBeVisible()
  // The form itself stays open throughout, so the button can only vanish because the session now
  // has a recovery address.
  await expect.element(page.getByRole('button', { name: 'Add a recovery email' })).not.toBeInTheDocument()
})

test('a guest whose phone hasn’t reached the server learns that leaving deletes everything', async () => {
  // SIGNED_OUT has no user id, so with `guestAt` set this is a guest who exists only on the phone.
  useSessionStore.setState({ ...SIGNED_OUT, guestAt: 1 })
  await render(
    <>
      <AccountSheet open onClose={() => {}} />
      <FarewellHost />
    </>,
    { wrapper: MemoryRouter },
  )
  await page.getByRole('button', { name: 'Leave the guest account' }).click()
  await expect.element(page.getByText('Leaving deletes your coins, gems and progress in games', { exact: false })).toBeVisible()
  onTestFinished(() => useFarewell.setState({ shown: null }))
  // Plays the farewell directly, so its text is tested without signing out. The host rendered
  // above shows it.
  void playFarewell('guestOut')
  await expect.element(page.getByText('What you had on this phone is deleted.')).toBeInTheDocument()
})

test('a guest who deletes their account isn’t promised a way back', async () => {
  // Keeps the account from beforeEach and only marks it as a guest, unlike the test above, where
  // the server doesn't know the user.
  useSessionStore.setState({ guestAt: 1 })
  await render(
    <>
      <DeleteAccountSheet open onClose={() => {}} />
      <FarewellHost />
    </>,
  )
  await expect.element(page.getByText('A deleted guest account can’t be brought back', { exact: false })).toBeVisible()
  onTestFinished(() => useFarewell.setState({ shown: null }))
  void playFarewell('delete')
  await expect.element(page.getByText('Your guest account is deleted.')).toBeInTheDocument()
  // Searches the whole page, because neither the form nor the farewell may mention a period for
  // coming back.
  expect(document.body.textContent).not.toContain('7 days')
})

// Must be the last test, because it leaves the storage disabled.
test('an account is deleted only when the form is complete, and a failed request deletes nothing', async () => {
  // The mock is shared by the file, and this test counts its calls from zero.
  restartApp.mockClear()
  useSessionStore.setState({ username: 'Sara_1' })
  await render(
    <>
      <DeleteAccountSheet open onClose={() => {}} />
      <FarewellHost />
    </>,
  )
  const remove = page.getByRole('button', { name: 'Delete my account' })
  const confirmation = page.getByRole('textbox', { name: 'Type this: @Sara_1' })
  await page.getByText('Something else').click()
  await confirmation.fill(' @sara_1 ')
  await page.getByRole('textbox', { name: 'Something else' }).fill('no ')
  // The confirmation text already matches, apart from case and blanks. What is missing is the
  // note: "no " has only 2 characters without its blank.
  await expect.element(remove).toBeDisabled()
  await page.getByRole('textbox', { name: 'Something else' }).fill('not now')
  // Now the note is long enough, and the missing "@" alone must keep the button disabled.
  await confirmation.fill('sara_1')
  await expect.element(remove).toBeDisabled()
  // Completes the form in spite of the different case, so the failure that follows comes from the
  // server.
  await confirmation.fill('@SARA_1')
  await script('trouble', { on: 'POST /me/delete', status: 503, times: 3 })
  await remove.click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('We don’t know if your account was deleted')
  expect(useSessionStore.getState().userId).not.toBeNull()
  expect(restartApp).not.toHaveBeenCalled()
  const report = vi.fn()
  // Set after the failed attempt, so the report holds just the events of the attempt that works.
  setAnalyticsSink(report)
  await remove.click()
  // The goodbye is animated and disappears by itself, so don't wait until it is stable.
  await expect.element(page.getByText('Your account is hidden.')).toBeInTheDocument()
  await expect.poll(() => restartApp.mock.calls.length).toBe(1)
  // `known` must be null as well: after a deletion the phone must not offer the account for
  // signing in again.
  expect(useSessionStore.getState()).toMatchObject({ userId: null, known: null })
  // The reason is private, so only our own server gets it.
  expect(report.mock.calls).toEqual([['account_delete', {}]])
})
