import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { apiRequest, type WriteOptions } from '#/core/net/request/apiClient'
import { ApiError, InvalidResponseError, isRateLimited } from '#/core/net/request/apiErrors'
import { type Failure, failureOf } from '#/core/net/request/failure'
import { getDeviceId } from '#/core/session/deviceId'
import { untilForgettingEnds } from '#/core/session/forgetPhone'
import { isGuest, type KnownAccount, parseKnownAccount, useSessionStore } from '#/core/session/sessionStore'
import { phoneKey } from '#/core/storage/persistedStore'
import { readJson, readText, removeText, writeJson, writeText } from '#/core/storage/storedText'
import { newId } from '#/lib/newId'
import { fieldsOf, itemsOf, textOf } from '#/lib/readFields'
import { MINUTE, pause } from '#/lib/time'
import { type Entry, enterAccount, enterGuestAccount, GUEST_REQUEST, parseSignIn, toKnownAccount } from './enterAccount'
import type { SignInIdentity } from './identity'
import { endUnusedSession, mayEnter } from './mayEnter'
import { tryPassword } from './tryPassword'

/** How long the screen waits before it offers another code. */
export const OTP_RESEND_MS = MINUTE
const RECALL_MS = 240
/** Timeout, because a dead connection reports no error. */
const MAX_WAIT_MS = 20_000

/** Sends a sign-in request with this phone's id. */
export const postFromPhone = async (
  path: string,
  fields: object,
  options: Partial<WriteOptions> & { fireAndForget?: true } = {},
): Promise<unknown> => {
  const json = { ...fields, device_id: (await getDeviceId()).id }
  return apiRequest(path, { changes: [], ...options, method: 'POST', json })
}

let attempt: AbortController | null = null
export const isSigningIn = (): boolean => attempt !== null

/** Cancels the pending sign-in. A late response has no effect. */
export function cancelSignIn(): void {
  attempt?.abort()
  attempt = null
}

/** The user prefers to keep the data that the other account would replace. */
class Stays extends Error {}

/** The remembered address no longer leads to the user's account, so the server has created an empty one. */
class Moved extends Error {}

/** Shows the success before the account changes and the screens with it. */
type Greet = () => Promise<unknown>

/** Whether a response signs in, or asks for a second factor. */
const isSignInResponse = (response: unknown) => !!(parseSignIn(response) ?? textOf(fieldsOf(response).challenge))

/**
 * Sends a sign-in request and signs in if the response contains an account. A new attempt cancels the previous one. Null: the response asks
 * for something else first.
 */
async function attemptSignIn(
  path: string,
  fields: object,
  { idempotencyKey, as = {}, enter = enterAccount, check, greet, returns }: EntryOptions,
): Promise<[Entry | null, unknown]> {
  cancelSignIn()
  const controller = new AbortController()
  attempt = controller
  const timer = setTimeout(() => controller.abort(), MAX_WAIT_MS)
  const throwIfCancelled = () => {
    if (controller.signal.aborted) throw new Error('the sign-in was given up')
  }
  try {
    // A guest who tries to enter a banned account stays in their own.
    const { userId, guestAt } = useSessionStore.getState()
    const isForOtherAccount = enter !== enterGuestAccount && (userId !== null || guestAt !== null)
    await untilForgettingEnds()
    const response = await postFromPhone(path, fields, {
      once: true,
      idempotencyKey,
      isValidResponse: isSignInResponse,
      signal: controller.signal,
      isForOtherAccount,
    })
    clearTimeout(timer)
    throwIfCancelled()
    const found = parseSignIn(response)
    if (!found) return [null, response]
    if (enter !== enterGuestAccount) forgetSentCode()
    // A guest's own account may get the address.
    if (returns && found.fresh && !isGuest()) {
      endUnusedSession(found)
      throw new Moved()
    }
    check?.(found)
    // A guest's unsent data is sent under their own account.
    if (!(await mayEnter(found, found.fresh || enter === enterGuestAccount))) throw new Stays()
    throwIfCancelled()
    await greet?.()
    throwIfCancelled()
    const entry = { ...found, ...as }
    await enter(entry)
    return [entry, response]
  } finally {
    clearTimeout(timer)
    if (attempt === controller) attempt = null
  }
}

interface EntryOptions {
  /** See `WriteOptions`. */
  idempotencyKey?: string
  /** Fields that the caller knows better than the response. */
  as?: Partial<Entry>
  enter?: (entry: Entry) => Promise<void>
  /** Throws if the user doesn't expect this account. Then nobody is signed in. */
  check?: (entry: Entry) => void
  greet?: Greet
  /** The user returns to the account that the phone remembers. */
  returns?: boolean
}

/** For responses that must sign in. Throws for any other. */
async function signInBy(path: string, fields: object, options: EntryOptions = {}): Promise<Entry> {
  const [entry] = await attemptSignIn(path, fields, options)
  if (!entry) throw new InvalidResponseError('a sign-in without token or user')
  return entry
}

interface SignedIn {
  ok: true
  userId: string
  username: string
  identity: SignInIdentity | null
  known: KnownAccount
}

const toSignedIn = (entry: Entry): SignedIn => {
  const { userId, username, identity } = entry
  return { ok: true, userId, username, identity, known: toKnownAccount(entry) }
}

/** A line with time, path and address for each code that may still work. Stored, because the app may end while the user reads their mail. */
const SENT = phoneKey('kv.code.sent')
let sent = readText(SENT)?.split('\n') ?? []
const CODE_LIFE_MS = 10 * MINUTE

const isCodeValid = (line: string) => elapsedSince(Number(line.split(' ')[0])) < CODE_LIFE_MS

export interface SentCode {
  sentTo: SignInIdentity
  /** When another one may follow. */
  resendAt: number
  /** It is not the first one, and only the newest works. */
  isRepeated: boolean
}

/**
 * The newest code that may still work, for this address or for any. A code for signing in can't add an address to an account, so the path
 * must match, too.
 */
export function findSentCode(path: string, address?: string): SentCode | null {
  const codes = sent.filter(isCodeValid).map((line) => line.split(' '))
  const isSame = (value?: string) => codes.filter(([, to, other]) => to === path && (!value || other === value))
  const [at, , value] = isSame(address).at(-1) ?? []
  if (!value) return null
  const sentTo = { channel: value.includes('@') ? 'email' : 'phone', value } as const
  return { sentTo, resendAt: Number(at) + OTP_RESEND_MS, isRepeated: isSame(value).length > 1 }
}

function recordSentCode(path: string, value: string): void {
  sent = [...sent.filter(isCodeValid), `${serverNow()} ${path} ${value}`]
  writeText(SENT, sent.join('\n'))
}

/** Call this after a code was accepted, because it works only once. */
export function forgetSentCode(): void {
  sent = []
  removeText(SENT)
  removeText(SECOND)
}

/** The second step of a password sign-in. Its code is in the user's mail or another app, so it is stored, too. */
const SECOND = phoneKey('kv.second')

export interface SecondStep {
  /** `totp`: the code is in the authenticator app. Otherwise it was sent to the masked identity. */
  method: string
  challenge: string
  masked: string | null
  /** When it began. */
  at: number
}

export function findSecondStep(): SecondStep | null {
  const { method, challenge, masked, at } = fieldsOf(readJson(SECOND))
  if (!textOf(challenge) || elapsedSince(Number(at)) >= CODE_LIFE_MS) return null
  return { method: textOf(method) ?? '', challenge: challenge as string, masked: textOf(masked), at: Number(at) }
}

/** `busy`: the server sends no code for now. */
export type CodeRequestOutcome = { ok: true } | { ok: false; undeliverable?: boolean; offline?: boolean; busy?: boolean }

const OTP_PATH = '/auth/otp/request'
export const requestOtp = (identity: SignInIdentity, isAgain?: boolean): Promise<CodeRequestOutcome> =>
  requestCode(OTP_PATH, identity, isAgain)
export const findSentOtp = (address?: string): SentCode | null => findSentCode(OTP_PATH, address)

/**
 * Requests a code. A rate limit counts as success if this address was sent a code that still works, except if the user wants another one
 * (`isAgain`).
 */
export async function requestCode(path: string, { value }: SignInIdentity, isAgain = false): Promise<CodeRequestOutcome> {
  try {
    await postFromPhone(path, { identity: value })
    recordSentCode(path, value)
    return { ok: true }
  } catch (error) {
    if (isRateLimited(error)) return !isAgain && findSentCode(path, value) ? { ok: true } : { ok: false, busy: true }
    if (failureOf(error) === 'offline') return { ok: false, offline: true }
    const { identity } = fieldsOf(error instanceof ApiError && error.status === 422 && fieldsOf(error.body).fields)
    // Servers give several reasons, such as an unknown domain or a comma in the address.
    return itemsOf(identity).length ? { ok: false, undeliverable: true } : { ok: false }
  }
}

/**
 * `expired` and `attempts`: only a new code can work. `moved`: the code was right, but the remembered account no longer has this address.
 * After a `Failure`, the code wasn't checked.
 */
export type CodeError = 'code' | 'expired' | 'attempts' | 'moved' | Exclude<Failure, 'refused'>
type CodeOutcome = { ok: true; isNew: boolean; userId: string; username: string } | { ok: false; why: CodeError }

/** Why a code was refused. One without remaining attempts no longer counts as sent. */
export function codeErrorOf(error: unknown): CodeError {
  if (isRateLimited(error)) {
    forgetSentCode()
    return 'attempts'
  }
  const why = failureOf(error)
  if (why !== 'refused') return why
  // Servers word it differently, such as `expired` in a field, or as a part of the error's name.
  return JSON.stringify((error as ApiError).body).includes('expired') ? 'expired' : 'code'
}

export async function verifyOtp(
  identity: SignInIdentity,
  code: string,
  options: Pick<EntryOptions, 'greet' | 'returns'> = {},
): Promise<CodeOutcome> {
  try {
    const as = { identity, contact: identity }
    const { fresh, userId, username } = await signInBy('/auth/otp/verify', { identity: identity.value, code }, { as, ...options })
    return { ok: true, isNew: fresh, userId, username }
  } catch (error) {
    return { ok: false, why: error instanceof Moved ? 'moved' : codeErrorOf(error) }
  }
}

/** `refused`: the link or password was checked, and is wrong. */
function entryFailureOf(error: unknown): Failure {
  const why = failureOf(error)
  return why === 'busy' && error instanceof ApiError && error.status === 401 ? 'refused' : why
}

/** `stays`: the link was valid, but the user has kept the current account. */
type LinkOutcome =
  { ok: true; isNew: boolean; userId: string; username: string; identity: SignInIdentity | null } | { ok: false; why: Failure | 'stays' }

export async function verifyMagicLink(token: string): Promise<LinkOutcome> {
  try {
    const { fresh, userId, username, identity } = await signInBy('/auth/link/verify', { token })
    return { ok: true, isNew: fresh, userId, username, identity }
  } catch (error) {
    return { ok: false, why: error instanceof Stays ? 'stays' : entryFailureOf(error) }
  }
}

type GuestOutcome = { ok: true; fresh: boolean; userId: string; username: string } | { ok: false }

/** This phone's guest account isn't the one that the user expects. */
export class UnexpectedGuest extends Error {}

/**
 * Throws only if there is no point in retrying. The message is the key of the text to show. `check` may refuse an account by throwing
 * `UnexpectedGuest`.
 */
export async function signInGuest(check?: (entry: Entry) => void): Promise<GuestOutcome> {
  const idempotencyKey = readText(GUEST_REQUEST) ?? newId()
  writeText(GUEST_REQUEST, idempotencyKey)
  try {
    const { fresh, userId, username } = await signInBy('/auth/guest', {}, { idempotencyKey, enter: enterGuestAccount, check })
    return { ok: true, fresh, userId, username }
  } catch (error) {
    // The response has arrived, so it needn't be repeated.
    if (error instanceof UnexpectedGuest || error instanceof Stays) removeText(GUEST_REQUEST)
    if (error instanceof UnexpectedGuest) throw error
    if (error instanceof ApiError && error.status === 422 && error.code === 'guest_limit') throw new Error('auth.guest.limit')
    if (error instanceof ApiError && error.code === 'banned') throw new Error('auth.banned')
    return { ok: false }
  }
}

type PasswordOutcome = SignedIn | ({ ok: 'second' } & SecondStep) | { ok: false; why: 'locked' | 'invalid' | Exclude<Failure, 'refused'> }

/** `identity` as typed: a username, phone number or email address. */
export const passwordLogin = (identity: string, password: string, greet?: Greet): Promise<PasswordOutcome> =>
  tryPassword(
    password,
    (tried) => signInByPassword(identity, tried, greet),
    (outcome) => outcome.ok === false && outcome.why === 'invalid',
    identity,
  )

async function signInByPassword(identity: string, password: string, greet?: Greet): Promise<PasswordOutcome> {
  try {
    const [entry, response] = await attemptSignIn('/auth/password/login', { identity, password }, { greet })
    if (entry) return toSignedIn(entry)
    const { challenge, second, masked } = fieldsOf(response)
    if (!textOf(challenge)) throw new InvalidResponseError('neither a sign-in nor a second step')
    const step = { method: textOf(second) ?? '', challenge: challenge as string, masked: textOf(masked), at: serverNow() }
    writeJson(SECOND, step)
    return { ok: 'second', ...step }
  } catch (error) {
    if (isRateLimited(error)) return { ok: false, why: 'locked' }
    const why = entryFailureOf(error)
    return { ok: false, why: why === 'refused' ? 'invalid' : why }
  }
}

/** `expired`: the sign-in starts again with the password. `refused`: the code was checked. */
export async function verifySecondFactor(
  challenge: string,
  code: string,
  greet?: Greet,
): Promise<SignedIn | { ok: false; expired: boolean; why: Failure }> {
  try {
    return toSignedIn(await signInBy('/auth/password/verify', { challenge, code }, { greet }))
  } catch (error) {
    const why = isRateLimited(error) ? 'refused' : entryFailureOf(error)
    const isWrong = error instanceof ApiError && error.status === 422 && error.code === 'validation'
    const expired = why === 'refused' && !isWrong
    if (expired) removeText(SECOND)
    return { ok: false, expired, why }
  }
}

/**
 * The account to offer on this device: the one that the server knows for this phone, else the one that the app remembers. False if the
 * server doesn't respond and the app remembers none.
 */
export async function recognizeDevice(remembered: KnownAccount | null): Promise<KnownAccount | null | false> {
  // After "forget this phone", the server's account isn't shown to whoever has the phone now.
  if (useSessionStore.getState().forgets) return null
  const { stable } = await getDeviceId()
  // The server doesn't know that a merger is still to be completed here.
  if (!stable || remembered?.joins) {
    // Lets the screen show that it has searched.
    if (remembered) await pause(RECALL_MS)
    return remembered
  }
  try {
    const { known: recognized } = fieldsOf(await postFromPhone('/auth/recognize', {}, { fireAndForget: true }))
    // The phone was removed from the account's devices, perhaps because it was lost. A guest may have moved to this phone with their data.
    if (recognized === null && !remembered?.guest) useSessionStore.getState().forgetDevice()
    const known = parseKnownAccount(recognized)
    // A guest's own account doesn't replace the earlier one.
    if (known?.guest && isGuest()) return remembered
    const isOffered = known?.guest ? known.name.trim() : known?.identity
    return isOffered ? known : null
  } catch {
    return remembered ?? false
  }
}
