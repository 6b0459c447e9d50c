import { create } from 'zustand'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { apiRequest, type WriteOptions } from '#/core/net/request/apiClient'
import { ApiError } from '#/core/net/request/apiErrors'
import { type Failure, failureOf, isTemporary, mayHaveSucceeded } from '#/core/net/request/failure'
import { tryPassword } from '#/core/signIn/tryPassword'
import { persisted } from '#/core/storage/persistedStore'
import { foldDigits } from '#/core/text/foldDigits'
import { newId } from '#/lib/newId'
import { fieldsOf, listOf, numberOf, textOf } from '#/lib/readFields'
import { rethrowBug } from '#/lib/rethrowBug'
import { fields, nullable, number, object, string } from '#/lib/schema'
import { MINUTE } from '#/lib/time'

/** The account's security settings, with the server's names. */
export interface SecurityState {
  password: boolean
  /** Whether an authenticator app is set up. */
  totp: boolean
  /** Whether there is a password from an earlier version of the app. */
  legacy: boolean
  /** Number of unused recovery codes, out of ten. Each replaces one authenticator code. */
  recovery_left: number
  /** Staff members can't turn off the authenticator. */
  totp_locked: boolean
}

export const SECURITY_NONE: SecurityState = { password: false, totp: false, legacy: false, recovery_left: 0, totp_locked: false }

export interface SecurityFailure {
  ok: false
  why: 'wrong' | 'locked-admin' | 'weak' | 'state' | 'attempts' | Failure
  /** It may have been done all the same, because the response was lost. */
  isUnsure: boolean
}
export type SecurityOutcome =
  /** `codes`: new recovery codes, if the change created any. */
  { ok: true; security: SecurityState; codes?: string[] } | SecurityFailure

/** Assumed if the server doesn't send the number of remaining codes. */
export const RECOVERY_CODES = 10

function readSecurity(value: unknown): SecurityState {
  const { password, totp, legacy, recovery_left, totp_locked } = fieldsOf(value)
  return {
    password: password === true,
    totp: totp === true,
    legacy: legacy === true,
    recovery_left: numberOf(recovery_left) ?? RECOVERY_CODES,
    totp_locked: totp_locked === true,
  }
}

/** The current state; null without a response. */
export async function fetchSecurity(): Promise<SecurityState | null> {
  try {
    const { user } = fieldsOf(await apiRequest('/me', { reads: ['account'] }))
    return readSecurity(fieldsOf(user).security)
  } catch (error) {
    rethrowBug(error)
    return null
  }
}

interface TotpKey {
  /** For the QR code. */
  uri: string
  /** The same key for typing. */
  secret: string
  /** When it was created. */
  at: number
}

interface TotpConfirmation {
  /** Set while the user may not have seen the current recovery codes: the idempotency key of the request that has created them. */
  unanswered: string | null
  /**
   * The key that the user is adding to their authenticator app, until they enter a first code. The phone may end this app meanwhile, and a
   * new key would make the added one useless.
   */
  key: TotpKey | null
}

export const useTotpConfirmation = create(
  persisted((): TotpConfirmation => ({ unanswered: null, key: null }), {
    name: 'kv.totp',
    scope: 'account',
    read: fields({ unanswered: nullable(string), key: nullable(object({ uri: string, secret: string, at: number })) }),
  }),
)
const setUnanswered = (unanswered: string | null) => useTotpConfirmation.setState({ unanswered, key: null })
const KEY_LIFE_MS = 10 * MINUTE
/** A key that got a wrong code. Another phone may have replaced it, so the sheet creates a new one when the user opens it again. */
let refused: TotpKey | null = null

/** Call this when the user has kept the recovery codes, or doesn't want new ones. */
export const markCodesSeen = (): void => void setUnanswered(null)

async function securityCall(
  path: string,
  json: object,
  method: WriteOptions['method'] = 'POST',
  idempotencyKey?: string,
): Promise<SecurityOutcome> {
  try {
    const isValidResponse = (response: unknown) => !!fieldsOf(response).security
    const { security, recovery_codes } = fieldsOf(
      await apiRequest(path, { method, changes: ['account'], json, once: true, isValidResponse, idempotencyKey }),
    )
    return { ok: true, security: readSecurity(security), codes: listOf<string>(recovery_codes, 'string') ?? undefined }
  } catch (error) {
    rethrowBug(error)
    return { ok: false, why: securityFailure(error), isUnsure: mayHaveSucceeded(error) }
  }
}

function securityFailure(error: unknown) {
  if (!(error instanceof ApiError)) return failureOf(error)
  const { status, code } = error
  if (code === 'wrong_password' || code === 'totp_invalid') return 'wrong'
  if (code === 'totp_admin_required') return 'locked-admin'
  return ({ 422: 'weak', 409: 'state', 429: 'attempts' } as const)[status] ?? failureOf(error)
}

const isWrong = (outcome: SecurityOutcome) => !outcome.ok && outcome.why === 'wrong'

export async function setPassword(typed: string, current?: string): Promise<SecurityOutcome> {
  const password = foldDigits(typed)
  if (current) return tryPassword(current, (tried) => securityCall('/me/password', { password, current_password: tried }), isWrong)
  const result = await securityCall('/me/password', { password })
  // The account has a password by now, which another phone has set.
  return !result.ok && isWrong(result) ? { ...result, why: 'state' } : result
}

export const removePassword = (current: string): Promise<SecurityOutcome> =>
  tryPassword(current, (tried) => securityCall('/me/password', { current_password: tried }, 'DELETE'), isWrong)

export async function setupTotp(): Promise<TotpKey | SecurityFailure> {
  const { key: last } = useTotpConfirmation.getState()
  if (last && last !== refused && elapsedSince(last.at) < KEY_LIFE_MS) return last
  try {
    const keyIn = (response: unknown) => {
      const [uri, secret] = [textOf(fieldsOf(response).uri), textOf(fieldsOf(response).secret)]
      return uri && secret ? { uri, secret, at: serverNow() } : null
    }
    const isValidResponse = (response: unknown) => !!keyIn(response)
    const response = await apiRequest('/me/totp/setup', { method: 'POST', changes: [], once: true, isValidResponse })
    const key = keyIn(response)!
    // The authenticator is off, so earlier confirmations are obsolete.
    useTotpConfirmation.setState({ unanswered: null, key })
    return key
  } catch (error) {
    return { ok: false, why: error instanceof ApiError && error.status === 409 ? 'state' : failureOf(error), isUnsure: false }
  }
}

/**
 * The response contains the recovery codes only once. If it was lost, the next code repeats the request with the same key. If the
 * authenticator is on but the user has never seen codes, it creates new ones.
 */
export async function confirmTotp(code: string): Promise<SecurityOutcome> {
  const { unanswered, key: added } = useTotpConfirmation.getState()
  const idempotencyKey = unanswered ?? newId()
  setUnanswered(idempotencyKey)
  const result = await securityCall('/me/totp/confirm', { code }, 'POST', idempotencyKey)
  if (isWrong(result)) {
    refused = added
    // The user looks up the next code in the other app, and the phone may end this one meanwhile.
    useTotpConfirmation.setState({ unanswered: null, key: added })
  } else if (!result.ok && !isTemporary(result.why)) setUnanswered(null)
  return !result.ok && result.why === 'state' ? redeemRecoveryCode(code) : result
}

export const disableTotp = (code: string): Promise<SecurityOutcome> => securityCall('/me/totp/disable', { code })

/** Accepts an authenticator or recovery code, and returns new recovery codes that replace the old ones. */
export function redeemRecoveryCode(code: string): Promise<SecurityOutcome> {
  setUnanswered(newId())
  return securityCall('/me/totp/recovery', { code })
}
