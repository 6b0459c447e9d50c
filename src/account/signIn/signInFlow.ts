import { create } from 'zustand'
import { useSignInPromptStore } from '#/account/signInPromptStore'
import { serverNow } from '#/core/clock/serverClock'
import { haptic } from '#/core/device/haptics'
import type { TextKey } from '#/core/i18n/translate'
import { normalizeReferralCode } from '#/core/links/referralCode'
import { FAILURE_TEXTS, isTemporary } from '#/core/net/request/failure'
import { mayLeaveFor } from '#/core/session/leaving'
import { resyncSession } from '#/core/session/resync'
import { hasAccount, type KnownAccount, otherByNumber, useSessionStore } from '#/core/session/sessionStore'
import { type Entry, toKnownAccount } from '#/core/signIn/enterAccount'
import type { SignInIdentity } from '#/core/signIn/identity'
import {
  type CodeError,
  type CodeRequestOutcome,
  cancelSignIn,
  findSecondStep,
  findSentOtp,
  OTP_RESEND_MS,
  passwordLogin,
  requestOtp,
  type SecondStep,
  signInGuest,
  UnexpectedGuest,
  verifyOtp,
  verifySecondFactor,
} from '#/core/signIn/signInApi'
import { normalizeEmail, plainTyped } from '#/core/signIn/typedIdentity'
import { pause } from '#/lib/time'
import { heldCode, useReferralStore } from '#/rewards/invites/referralStore'
import { whenFree } from '#/ui/navigation/interruptions/whenFree'
import { useProfileStore } from '../profileStore'

/** Long enough for the user to see that it worked. */
const WELCOME_MS = 700

interface SignInFlow {
  step: 'identity' | 'code' | 'password' | 'second'
  /**
   *     idle ──a code or password──▶ checking ──it is right──▶ welcome ──the sheet closes──▶ idle
   *     idle ──as a guest──▶ entering ──the guest account is there──▶ idle
   *
   * After an error, or when the user goes back or chooses another way, it is `idle` again.
   */
  status: 'idle' | 'checking' | 'welcome' | 'entering'
  /** A code was requested. This is independent of `status`, because the last code still works meanwhile. */
  sending: boolean

  email: string
  identityError: TextKey | null
  /** This phone's guest account. It opens only after it was offered, because it may be somebody else's. */
  guest: KnownAccount | null
  invite: { open: boolean; text: string; bad: boolean }

  /** Where the last code was sent, and when another one may follow. */
  sentTo: SignInIdentity | null
  /** It is the address of the account that the phone remembers. */
  returns: boolean
  resendAt: number
  /** Earlier codes were sent there, which no longer work. */
  isRepeated: boolean
  /** The code has no attempts left, so no input can succeed. */
  spent: boolean
  code: string
  codeError: TextKey | null

  login: string
  password: string
  passwordError: TextKey | null
  second: SecondStep | null
}

const NO_INVITE = { open: false, text: '', bad: false }
const START: SignInFlow = {
  step: 'identity',
  status: 'idle',
  sending: false,
  email: '',
  identityError: null,
  guest: null,
  invite: NO_INVITE,
  sentTo: null,
  returns: false,
  resendAt: 0,
  isRepeated: false,
  spent: false,
  code: '',
  codeError: null,
  login: '',
  password: '',
  passwordError: null,
  second: null,
}

const atSecondStep = (second: SecondStep) => ({ step: 'second', second, resendAt: second.at + OTP_RESEND_MS }) as const

/** Continues with the last code, because the phone may end the app while the user reads their mail. */
function resumeFlow(): SignInFlow {
  const code = findSentOtp()
  const second = findSecondStep()
  if (second && second.at + OTP_RESEND_MS > (code?.resendAt ?? 0)) return { ...START, ...atSecondStep(second) }
  if (!code) return START
  const { value } = code.sentTo
  const returns = useSessionStore.getState().known?.identity?.value === value
  return { ...START, ...code, returns, email: returns ? '' : value, step: 'code' }
}

/** The state of the sign-in sheet. It survives closing, so that a reopened sheet continues. */
export const useSignInFlow = create<SignInFlow>(resumeFlow)
const { getState: now, setState: set } = useSignInFlow

/** Clears the state after a successful sign-in, including the password and the code. The link in the mail may have replaced the code. */
export function clearFinishedFlow(): void {
  const { status, step } = now()
  if (status === 'welcome' || (step === 'code' && !findSentOtp())) set(START)
}

const STEP_BEFORE = { identity: 'identity', code: 'identity', password: 'identity', second: 'password' } as const

let lastAsked = 0

/** A late response doesn't open the next step any more. */
function dropCodeRequest(): void {
  lastAsked++
  set({ sending: false })
}

/** Going back cancels what the user waits for. */
export function stepBack(): void {
  if (now().status === 'welcome') return
  cancelSignIn()
  dropCodeRequest()
  set(({ step }) => ({ step: STEP_BEFORE[step], status: 'idle', identityError: null, code: '', codeError: null, passwordError: null }))
}

export const typeEmail = (email: string) => set({ email, identityError: null })

/** Saves a typed invite code. False: there is one, and it is invalid. */
function acceptInvite(): boolean {
  const { invite } = now()
  // Once a code is saved, its field is gone, so the text can't be corrected.
  if (!invite.text.trim() || heldCode()) return true
  const taken = saveCode(invite.text)
  set({ invite: { ...invite, bad: !taken } })
  return taken
}

function saveCode(text: string): boolean {
  const code = normalizeReferralCode(text)
  if (code) useReferralStore.getState().capture(code, 'manual')
  return code !== null
}

export function saveInvite(): void {
  const { invite } = now()
  const saved = saveCode(invite.text)
  set({ invite: saved ? NO_INVITE : { ...invite, bad: true } })
  haptic(saved ? 'success' : 'warning')
}

function showIdentityError(identityError: TextKey): void {
  set({ sending: false, identityError })
  haptic('warning')
}

/** Choosing another way to sign in cancels the guest account, even if its response comes late. */
function cancelGuestEntry(): void {
  if (now().status !== 'entering') return
  cancelSignIn()
  set({ status: 'idle' })
}

export function choosePassword(): void {
  cancelGuestEntry()
  dropCodeRequest()
  set({ step: 'password', identityError: null, passwordError: null })
}

const GUEST_ERRORS = ['auth.guest.limit', 'auth.banned', 'auth.guest.exists', 'auth.guest.elsewhere'] as const
/** The text for an error of `signInGuest`. */
const guestError = (error: unknown): TextKey =>
  GUEST_ERRORS.find((text) => error instanceof Error && error.message === text) ?? 'auth.error.send'

/** For a guest who didn't get an account: without one, nothing that they do reaches anybody. */
export function askGuestToSignIn(error: unknown): void {
  if (hasAccount()) return
  set({ step: 'identity', identityError: guestError(error) })
  useSignInPromptStore.getState().show('guest')
}

/**
 * For guests, and for users with another account: opens the sheet again if the phone has ended the app while they were reading the mail with
 * their code. A code from before they entered as a guest doesn't count.
 */
export function reopenAtCode(): void {
  const { userId, guestAt } = useSessionStore.getState()
  const isExpected = () => (findSentOtp()?.resendAt ?? 0) - OTP_RESEND_MS > (guestAt ?? 0)
  if ((userId || guestAt) && isExpected()) whenFree('result', () => isExpected() && useSignInPromptStore.getState().show('manual'))
}

/** The user keeps the current account instead of replacing it. */
export function stayHere(): void {
  stepBack()
  useSignInPromptStore.getState().hide()
}

async function sendCode(identity: SignInIdentity, returns = false): Promise<void> {
  const requestId = ++lastAsked
  cancelGuestEntry()
  const { step, sentTo, resendAt, spent } = now()
  if (spent && sentTo?.value === identity.value && resendAt > serverNow()) {
    // The server wouldn't send another code so soon.
    set({ step: 'code', identityError: null })
    return showCodeError('attempts')
  }
  // The typed code works until another one was sent.
  set({ sending: true, identityError: null, codeError: null })
  const sent = await requestOtp(identity, step === 'code')
  // The user may have gone back and asked for another address.
  if (requestId !== lastAsked) return
  if (!sent.ok) return showIdentityError(sendingError(sent))
  set({ ...findSentOtp(identity.value), sending: false, sentTo: identity, returns, spent: false, code: '', codeError: null, step: 'code' })
  haptic('success')
}

export const sendingError = ({ undeliverable, offline, busy }: CodeRequestOutcome & { ok: false }): TextKey =>
  undeliverable ? 'auth.email.undeliverable' : offline ? 'auth.error.offline' : busy ? 'auth.error.wait' : 'auth.error.send'

export async function continueWithEmail(): Promise<void> {
  if (now().sending) return
  const value = normalizeEmail(now().email)
  if (!value) return showIdentityError('auth.email.invalid')
  if (!acceptInvite()) return
  useProfileStore.getState().acceptTerms()
  await sendCode({ channel: 'email', value })
}

export async function continueAsKnown({ identity }: KnownAccount): Promise<void> {
  if (!identity) return enterAsGuest(true)
  if (now().sending || !acceptInvite()) return
  useProfileStore.getState().acceptTerms()
  await sendCode(identity, true)
}

export function chooseOtherAccount(): void {
  // The note about an ended session is about the account that was offered.
  useSessionStore.setState(({ known }) => ({ known: otherByNumber(known?.identity), endedAt: null }))
  set({ guest: null, identityError: null })
}

/** A guest account that was created for a user who expected their own. */
let unexpected: string | null = null

/** Refuses a guest account that the user doesn't expect: an existing one that wasn't offered, or a new one in place of their own. */
export function checkGuest(entry: Entry, isOffered = false): void {
  if (entry.fresh !== isOffered || entry.userId === unexpected) return
  if (!isOffered) {
    set({ email: '', guest: toKnownAccount(entry) })
    throw new UnexpectedGuest('auth.guest.exists')
  }
  unexpected = entry.userId
  chooseOtherAccount()
  throw new UnexpectedGuest('auth.guest.elsewhere')
}

/** Works offline too: the account is created when the connection returns. `isOffered`: the user has seen whose account it is. */
export async function enterAsGuest(isOffered = false): Promise<void> {
  if (now().status === 'entering' || !acceptInvite()) return
  dropCodeRequest()
  set({ status: 'entering', identityError: null })
  try {
    const guest = await signInGuest((entry) => checkGuest(entry, isOffered))
    if (!guest.ok && now().status !== 'entering') return
    // An empty account isn't the one that they have chosen.
    if (!guest.ok && isOffered) return showIdentityError('auth.error.offline')
    // After an expired session, the former account's data is still on this phone.
    if (!guest.ok && hasAccount() && !(await mayLeaveFor(null))) return
    haptic('success')
    if (!guest.ok) useSessionStore.getState().enterAsGuest(null, null)
    useProfileStore.getState().acceptTerms()
    // Also without an account: the sync creates it as soon as the server can be reached.
    void resyncSession()
    useSignInPromptStore.getState().hide()
    set({ guest: null })
  } catch (error) {
    set({ identityError: guestError(error) })
    haptic('error')
  } finally {
    if (now().status === 'entering') set({ status: 'idle' })
  }
}

/** The code boxes stay enabled during a check. Disabling them would close the keyboard and move the whole sheet. */
export function typeCode(code: string): void {
  if (now().status === 'idle') set({ code, codeError: null })
}

export const CODE_ERRORS = {
  ...FAILURE_TEXTS,
  code: 'auth.code.wrong',
  expired: 'auth.code.expired',
  attempts: 'auth.code.attempts',
  moved: 'auth.known.moved',
  offline: 'auth.error.offline',
  restricted: 'auth.banned',
} as const satisfies Record<CodeError, TextKey>
/** Whether only a new code can work. */
export const needsNewCode = (error: TextKey | null): boolean => error === 'auth.code.expired' || error === 'auth.code.attempts'

/** After a temporary failure, the code wasn't checked, so it stays and can be sent again. */
function showCodeError(why: CodeError, code = ''): void {
  set({ status: 'idle', code: isTemporary(why) ? code : '', codeError: CODE_ERRORS[why] })
  haptic('error')
}

export function sendAgain(): void {
  const { step, password, status, sending, sentTo, returns } = now()
  // The password sends the code of the second step. After a restart, the user has to enter it again.
  if (step === 'second') password ? void signInWithPassword() : stepBack()
  else if (status === 'idle' && !sending && sentTo) void sendCode(sentTo, returns)
}

export async function checkCode(code: string): Promise<void> {
  const { status, sentTo, returns } = now()
  if (status !== 'idle' || !sentTo) return
  set({ status: 'checking', codeError: null })
  const entered = await verifyOtp(sentTo, code, { greet: showWelcome, returns })
  // The user accepted the terms before the sign-in, so this applies to the new account.
  if (entered.ok) useProfileStore.getState().acceptTerms()
  if (entered.ok) return finishSignIn()
  if (now().status !== 'checking') return
  if (entered.why === 'moved') {
    useSessionStore.getState().forgetDevice()
    stepBack()
    return showIdentityError('auth.known.moved')
  }
  set({ spent: entered.why === 'attempts' })
  showCodeError(entered.why, code)
}

export async function checkSecondFactor(code: string): Promise<void> {
  const { status, second } = now()
  if (status !== 'idle' || !second) return
  set({ status: 'checking', codeError: null })
  const entered = await verifySecondFactor(second.challenge, code, showWelcome)
  if (entered.ok) return finishSignIn()
  if (now().status !== 'checking') return
  if (entered.why !== 'refused') return showCodeError(entered.why, code)
  showCodeError('code')
  if (entered.expired) set({ second: null, passwordError: 'auth.second.expired', step: 'password' })
}

const PASSWORD_ERRORS = {
  ...FAILURE_TEXTS,
  restricted: 'auth.banned',
  locked: 'auth.password.locked',
  offline: 'auth.password.offline',
  invalid: 'auth.password.invalid',
} as const satisfies Record<string, TextKey>

export const canUsePassword = ({ status, login, password }: SignInFlow) =>
  status === 'idle' && plainTyped(login).length >= 3 && password !== ''

export async function signInWithPassword(): Promise<void> {
  if (!canUsePassword(now())) return
  set({ status: 'checking', passwordError: null })
  const entered = await passwordLogin(plainTyped(now().login), now().password, showWelcome)
  if (entered.ok === true) return finishSignIn()
  if (now().status !== 'checking') return
  if (entered.ok === 'second') {
    const { ok: _, ...second } = entered
    return set({ ...atSecondStep(second), status: 'idle', code: '', codeError: null })
  }
  set({ status: 'idle', step: 'password', passwordError: PASSWORD_ERRORS[entered.why] })
  haptic('error')
}

async function showWelcome(): Promise<void> {
  haptic('match')
  set({ status: 'welcome' })
  await pause(WELCOME_MS)
}

function finishSignIn(): void {
  dropCodeRequest()
  void resyncSession()
  useSignInPromptStore.getState().hide()
}
