import { MemoryRouter } from 'react-router'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { type KnownAccount, SIGNED_OUT, useSessionStore } from '#/core/session/sessionStore'
import { signOut } from '#/core/session/signOut'
import { recognizeDevice, requestOtp, verifyOtp } from '#/core/signIn/signInApi'
import { useReferralStore } from '#/rewards/invites/referralStore'
import { claimStandIn } from '../../dev/server/claimStandIn'
import { useProfileStore } from './profileStore'
import { SignInSheet } from './SignInSheet'
import { LeaveQuestion } from './signIn/LeaveQuestion'
import { useSignInPromptStore } from './signInPromptStore'
import '#/ui/theme.css'

vi.mock('#/core/signIn/signInApi', { spy: true })
vi.mock('#/core/session/signOut', { spy: true })

const { script } = claimStandIn()

const sheet = () => page.getByRole('dialog', { name: 'Sign in to Kivora' })
const openPrompt = () => useSignInPromptStore.getState().show('manual')
const open = () =>
  render(
    <MemoryRouter>
      <SignInSheet />
      <LeaveQuestion />
    </MemoryRouter>,
  )

beforeEach(() => {
  setLocale('en')
  useSessionStore.setState(SIGNED_OUT)
  useSignInPromptStore.getState().hide()
  useReferralStore.setState({ code: null })
})

test('a signed-out user can’t close the sheet, but a guest who opened it can', async () => {
  await open()
  await expect.element(sheet()).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(sheet()).toBeVisible()
  useSessionStore.getState().enterAsGuest('guest7', '7')
  await expect.element(sheet()).not.toBeInTheDocument()
  openPrompt()
  await expect.element(sheet()).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(sheet()).not.toBeInTheDocument()
})

test('a guest is told how to keep their account, unless they have another one', async () => {
  useSessionStore.getState().enterAsGuest('guest7', '7')
  await open()
  const keep = sheet().getByRole('heading', { name: 'Keep your account' })
  openPrompt()
  await expect.element(keep).toBeVisible()
  useSignInPromptStore.getState().hide()
  await expect.element(sheet()).not.toBeInTheDocument()
  useSignInPromptStore.getState().show('other')
  await expect.element(sheet()).toBeVisible()
  expect(keep.query()).toBeNull()
})

test('on a shared phone, somebody else can leave the guest’s account before they sign in', async () => {
  const leave = vi.mocked(signOut).mockResolvedValue()
  useSessionStore.getState().enterAsGuest('guest7', '7')
  useProfileStore.getState().setName('Ali')
  onTestFinished(() => useProfileStore.getState().reset())
  await open()
  openPrompt()
  await expect.element(sheet().getByText('A new email will be added to Ali’s account.')).toBeVisible()
  await sheet().getByRole('button', { name: 'I’m not Ali' }).click()
  await page.getByRole('button', { name: 'Sign out' }).click()
  await expect.poll(() => leave.mock.calls).toEqual([['signOut']])
})

test('a guest signs in to an existing account, is told what stays behind, and no guest data or code remains', async () => {
  const sara = { channel: 'email', value: 'sara@example.com' } as const
  await requestOtp(sara)
  const account = await verifyOtp(sara, '123456')
  useSessionStore.setState({ ...SIGNED_OUT, known: { name: 'Guest', photo: null, masked: '', identity: null } })
  useSessionStore.getState().enterAsGuest('guest7', '7')
  await open()
  openPrompt()
  await expect.element(sheet().getByRole('button', { name: 'Use a password' })).toBeVisible()
  expect(sheet().getByRole('button', { name: 'Quick start as a guest' }).query()).toBeNull()
  await sheet().getByRole('textbox', { name: 'Email' }).fill(sara.value)
  await userEvent.keyboard('{Enter}')
  await sheet().getByRole('textbox', { name: 'Verification code' }).fill('123456')
  const question = page.getByRole('dialog', { name: /^Switch to .+’s account\?$/ })
  await expect.element(question.getByText('stays in your guest account')).toBeVisible()
  await question.getByRole('button', { name: 'Continue' }).click()
  await expect.element(sheet()).not.toBeInTheDocument()
  expect(useSessionStore.getState()).toMatchObject({
    userId: account.ok && account.userId,
    guestAt: null,
    identity: sara,
    known: { name: '', masked: 'sa•••@example.com', identity: sara },
  })
  useSessionStore.setState({ userId: null })
  await expect.element(sheet().getByRole('button', { name: 'Send the code' })).toBeVisible()
  expect(sheet().getByRole('textbox').query()).toBeNull()
  await sheet().getByRole('button', { name: 'I have another account' }).click()
  await expect.element(sheet().getByRole('textbox', { name: 'Email' })).toHaveValue('')
})

test('a sign-in that ends after a guest has closed the sheet doesn’t show again when the session ends', async () => {
  useSessionStore.getState().enterAsGuest('guest7', '7')
  await open()
  openPrompt()
  await sheet().getByRole('textbox', { name: 'Email' }).fill('mina@example.com')
  await userEvent.keyboard('{Enter}')
  await script('hold', { on: 'POST /auth/otp/verify' })
  await sheet().getByRole('textbox', { name: 'Verification code' }).fill('123456')
  await script('held')
  await userEvent.keyboard('{Escape}')
  await expect.element(sheet()).not.toBeInTheDocument()
  await script('letGo')
  await expect.poll(() => useSessionStore.getState().identity).not.toBeNull()
  useSessionStore.setState({ userId: null, identity: null, endedAt: 1 })
  await expect.element(sheet().getByRole('button', { name: 'Use a password' })).toBeVisible()
})

test('a known guest returns to their account with one button', async () => {
  useSessionStore.setState({ known: { name: '', photo: null, masked: '', identity: null } })
  await open()
  await expect.element(sheet().getByRole('button', { name: 'Sign in to my account' })).toBeVisible()
  expect(sheet().getByRole('button', { name: 'Quick start as a guest' }).query()).toBeNull()
})

test('a late response about the phone’s last account doesn’t replace the one that has signed in', async () => {
  const known = (name: string): KnownAccount => ({ name, photo: null, masked: name, identity: { channel: 'email', value: `${name}@x.ir` } })
  let finishRecognition = (_: KnownAccount) => {}
  vi.mocked(recognizeDevice).mockReturnValueOnce(new Promise((resolve) => (finishRecognition = resolve)))
  await open()
  await expect.element(sheet()).toBeVisible()
  useSessionStore.getState().signIn('7', null, known('Mina'), 'mina')
  await expect.element(sheet()).not.toBeInTheDocument()
  finishRecognition(known('Sara'))
  openPrompt()
  await expect.element(sheet().getByRole('button', { name: 'Use a password' })).toBeVisible()
  // The account that the user already uses isn't offered.
  expect(sheet().getByRole('button', { name: 'Send the code' }).query()).toBeNull()
  expect(useSessionStore.getState().known?.name).toBe('Mina')
})

test('an invite code can be replaced by one from a friend’s link, and stays after cancelling', async () => {
  useReferralStore.setState({ code: 'OLD77', source: 'link', capturedAt: 1 })
  const openInviteField = () => sheet().getByRole('button', { name: 'Change the invite code' }).click()
  const code = () => useReferralStore.getState().code
  await open()
  await openInviteField()
  await sheet().getByRole('button', { name: 'Close', exact: true }).click()
  expect(code()).toBe('OLD77')
  await openInviteField()
  await sheet().getByRole('textbox', { name: 'Invite code' }).fill('Join me! https://kivora.app/i/SARA7')
  await sheet().getByRole('button', { name: 'Save' }).click()
  expect(code()).toBe('SARA7')
})
