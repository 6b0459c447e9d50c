import { ApiError, apiRequest } from './apiClient'
import { getDeviceId } from './deviceId'
import { maskIdentity, type SignInIdentity } from './identity'
import type { KnownAccount } from './sessionStore'
import { storeTokens, type TokenPair } from './tokens'

/** How long the screen waits before it offers another code. */
export const OTP_RESEND_MS = 60_000
const RECALL_MS = 240

interface SignInReply extends TokenPair {
  user: {
    id: number | string
    username: string
    name?: string | null
    avatar?: string | null
    identity?: { phone?: string; email?: string } | null
  }
  identity?: SignInIdentity | null
  /** The account was made just now. */
  fresh?: boolean
}

export interface SignedIn {
  ok: true
  userId: string
  username: string
  identity: SignInIdentity | null
  known: KnownAccount
}

const post = async (path: string, fields: object): Promise<unknown> =>
  apiRequest(path, { method: 'POST', json: { ...fields, device_id: (await getDeviceId()).id } })

/** Keeps the tokens of a reply that signs in. Any other reply throws. */
async function enter(answer: unknown): Promise<SignInReply> {
  const reply = answer as SignInReply | null
  if (!reply?.token || !reply.user?.id) throw new Error('a sign-in without token or user')
  await storeTokens(reply)
  return reply
}

function signedInFields({ user, identity = null }: SignInReply): SignedIn {
  const { phone, email } = user.identity ?? {}
  const own: SignInIdentity | null = phone ? { channel: 'phone', value: phone } : email ? { channel: 'email', value: email } : identity
  return {
    ok: true,
    userId: String(user.id),
    username: user.username,
    identity,
    // It stays on the screen of a signed-out phone, so it never shows the whole address.
    known: { name: user.name ?? '', photo: user.avatar ?? null, masked: own ? maskIdentity(own) : user.username, identity },
  }
}

export type CodeRequestOutcome = { ok: true } | { ok: false; undeliverable?: boolean; offline?: boolean }

/** Asks for a code. "Too many" means that one was sent a moment ago, and that one serves. */
export async function requestOtp({ value }: SignInIdentity): Promise<CodeRequestOutcome> {
  try {
    await post('/auth/otp/request', { identity: value })
    return { ok: true }
  } catch (error) {
    if (!(error instanceof ApiError)) return { ok: false, offline: true }
    if (error.status === 429) return { ok: true }
    const { fields } = (error.body ?? {}) as { fields?: { identity?: unknown } }
    const undeliverable = error.status === 422 && Array.isArray(fields?.identity) && fields.identity.includes('undeliverable')
    return undeliverable ? { ok: false, undeliverable } : { ok: false }
  }
}

/** `offline`: nobody has judged the code. */
export type CodeOutcome = { ok: true; isNew: boolean; userId: string; username: string } | { ok: false; offline: boolean }

export async function verifyOtp({ value }: SignInIdentity, code: string): Promise<CodeOutcome> {
  try {
    const { user, fresh } = await enter(await post('/auth/otp/verify', { identity: value, code }))
    return { ok: true, isNew: !!fresh, userId: String(user.id), username: user.username }
  } catch (error) {
    return { ok: false, offline: !(error instanceof ApiError) }
  }
}

/** `offline`: nobody has judged the link. */
export type LinkOutcome =
  { ok: true; isNew: boolean; userId: string; username: string; identity: SignInIdentity | null } | { ok: false; offline: boolean }

export async function verifyMagicLink(token: string): Promise<LinkOutcome> {
  try {
    const { user, fresh, identity = null } = await enter(await post('/auth/link/verify', { token }))
    return { ok: true, isNew: !!fresh, userId: String(user.id), username: user.username, identity }
  } catch (error) {
    return { ok: false, offline: !(error instanceof ApiError) }
  }
}

export type GuestOutcome = { ok: true; fresh: boolean; userId: string; username: string } | { ok: false }

/** Throws only when this device may make no more guest accounts; the message is the key of the text to show. */
export async function signInGuest(): Promise<GuestOutcome> {
  try {
    const { user, fresh } = await enter(await post('/auth/guest', {}))
    return { ok: true, fresh: !!fresh, userId: String(user.id), username: user.username }
  } catch (error) {
    if (error instanceof ApiError && error.status === 422 && error.code === 'guest_limit') throw new Error('auth.guest.limit')
    return { ok: false }
  }
}

export type PasswordOutcome =
  | SignedIn
  /** `totp`: the code is in the authenticator app. Anything else: it was sent to the masked identity. */
  | { ok: 'second'; method: string; challenge: string; masked: string | null }
  | { ok: false; why: 'locked' | 'invalid' | 'offline' }

/** `identity` as typed: a username, phone number or e-mail address. */
export async function passwordLogin(identity: string, password: string): Promise<PasswordOutcome> {
  try {
    const reply = await post('/auth/password/login', { identity, password })
    const { challenge, second = '', masked = null } = (reply ?? {}) as { challenge?: string; second?: string; masked?: string | null }
    if (challenge) return { ok: 'second', method: second, challenge, masked }
    return signedInFields(await enter(reply))
  } catch (error) {
    if (!(error instanceof ApiError)) return { ok: false, why: 'offline' }
    return { ok: false, why: error.status === 429 ? 'locked' : 'invalid' }
  }
}

/** `expired`: the sign-in starts again with the password. `offline`: nobody has judged the code. */
export async function verifySecondFactor(
  challenge: string,
  code: string,
): Promise<SignedIn | { ok: false; expired: boolean; offline: boolean }> {
  try {
    return signedInFields(await enter(await post('/auth/password/verify', { challenge, code })))
  } catch (error) {
    if (!(error instanceof ApiError)) return { ok: false, expired: false, offline: true }
    return { ok: false, expired: !(error.status === 422 && error.code === 'validation'), offline: false }
  }
}

/** The account to offer on this device: what the server knows of the phone, else what the app remembers. */
export async function recognizeDevice(remembered: KnownAccount | null): Promise<KnownAccount | null> {
  const { id, stable } = await getDeviceId()
  if (!stable) {
    // Long enough for the screen to show that it looked.
    if (remembered) await new Promise((resolve) => setTimeout(resolve, RECALL_MS))
    return remembered
  }
  try {
    const { known } = (await apiRequest('/auth/recognize', { method: 'POST', json: { device_id: id } })) as { known?: KnownAccount | null }
    const isOffered = known?.guest ? known.name?.trim() : known?.identity
    return isOffered ? known! : null
  } catch {
    return remembered
  }
}
