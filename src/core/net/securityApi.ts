import { ownMemory } from '#/lib/keptStore'
import { newId } from '#/lib/newId'
import { fieldsOf, listOf, numberOf, textOf } from '#/lib/readFields'
import { ApiError, apiRequest, newDeed, type WriteOptions } from './apiClient'

/** How the account is protected, in the server's words. */
export interface SecurityState {
  password: boolean
  /** An authenticator app is on. */
  totp: boolean
  /** There is a password from the app's earlier version. */
  legacy: boolean
  /** Recovery codes not used yet, of ten. Each can stand once for an authenticator code. */
  recovery_left: number
  /** Staff can't turn the authenticator off. */
  totp_locked: boolean
}

export const SECURITY_NONE: SecurityState = { password: false, totp: false, legacy: false, recovery_left: 0, totp_locked: false }

export type SecurityOutcome =
  /** `codes`: a new set of recovery codes, when the change made one. */
  | { ok: true; security: SecurityState; codes?: string[] }
  | { ok: false; why: 'wrong' | 'locked-admin' | 'weak' | 'state' | 'attempts' | 'offline' }

/** Of a full set, where it isn't said how many are left. */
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

/** As it stands now; null without an answer. */
export async function fetchSecurity(): Promise<SecurityState | null> {
  try {
    return readSecurity(fieldsOf(fieldsOf(await apiRequest('/me')).user).security)
  } catch {
    return null
  }
}

const mine = ownMemory(() => ({
  /** Whatever was changed since may have to be changed again: a deed lasts until the next change is answered. */
  deed: newDeed(),
  /** The key of a confirmation without an answer. */
  unanswered: null as string | null,
}))

async function securityCall(
  path: string,
  json: object,
  method: WriteOptions['method'] = 'POST',
  idempotencyKey?: string,
): Promise<SecurityOutcome> {
  try {
    const isAnswer = (reply: unknown) => !!fieldsOf(reply).security
    const { security, recovery_codes } = fieldsOf(await apiRequest(path, { method, json, once: mine().deed, isAnswer, idempotencyKey }))
    mine().deed = newDeed()
    return { ok: true, security: readSecurity(security), codes: listOf<string>(recovery_codes, 'string') ?? undefined }
  } catch (error) {
    return { ok: false, why: error instanceof ApiError ? whyNot(error) : 'offline' }
  }
}

function whyNot({ status, code }: ApiError) {
  if (code === 'wrong_password' || code === 'totp_invalid') return 'wrong'
  if (code === 'totp_admin_required') return 'locked-admin'
  return ({ 422: 'weak', 409: 'state', 429: 'attempts' } as const)[status] ?? 'offline'
}

export const setPassword = (password: string, current?: string): Promise<SecurityOutcome> =>
  securityCall('/me/password', { password, ...(current && { current_password: current }) })

export const removePassword = (current: string): Promise<SecurityOutcome> =>
  securityCall('/me/password', { current_password: current }, 'DELETE')

/** `uri` is for the QR code, `secret` the same key for typing. */
export async function setupTotp(): Promise<{ uri: string; secret: string } | null> {
  try {
    const keyIn = (reply: unknown) => {
      const [uri, secret] = [textOf(fieldsOf(reply).uri), textOf(fieldsOf(reply).secret)]
      return uri && secret ? { uri, secret } : null
    }
    const isAnswer = (reply: unknown) => !!keyIn(reply)
    const reply = await apiRequest('/me/totp/setup', { method: 'POST', once: mine().deed, isAnswer })
    // The step is off: whatever an earlier confirmation would still be answered with is over.
    mine().unanswered = null
    return keyIn(reply)
  } catch {
    return null
  }
}

/**
 * The recovery codes are told once, with the answer. Where that was lost, another code asks for the same answer again; and where the step is
 * on without anybody having seen codes, it brings new ones.
 */
export async function confirmTotp(code: string): Promise<SecurityOutcome> {
  mine().unanswered ??= newId()
  const result = await securityCall('/me/totp/confirm', { code }, 'POST', mine().unanswered ?? undefined)
  if (result.ok || result.why !== 'offline') mine().unanswered = null
  return !result.ok && result.why === 'state' ? redeemRecoveryCode(code) : result
}

export const disableTotp = (code: string): Promise<SecurityOutcome> => securityCall('/me/totp/disable', { code })

/** Takes an authenticator code or a recovery code, and gives a new set of recovery codes that voids the old one. */
export const redeemRecoveryCode = (code: string): Promise<SecurityOutcome> => securityCall('/me/totp/recovery', { code })
