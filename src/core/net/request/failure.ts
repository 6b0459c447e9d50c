import type { TextKey } from '#/core/i18n/translate'
import { NoList } from '#/lib/readFields'
import { isBug, rethrowBug } from '#/lib/rethrowBug'
import { ApiError, InvalidResponseError, isRateLimited, isRefusal, UnsentError } from './apiErrors'
import { isServerTrouble } from './attempts'
import { isRestrictedResponse } from './errorEffects'

/**
 * Why a call has failed.
 * - `offline`: there was no answer
 * - `server`: the server is at fault
 * - `busy`: the same call may succeed soon, for example after a rate limit
 * - `restricted`: the account may not do this
 * - `refused`: the server refuses it for good
 * - `account`: no request was sent, because there is no account, or because it was about a sample person or post
 */
export type Failure = 'offline' | 'server' | 'busy' | 'restricted' | 'refused' | 'account'

/** For calls without reasons of their own. */
export type Outcome = { ok: true } | { ok: false; why: Failure }

/** The error messages for the user. A feature spreads them into its own table: `{ ...FAILURE_TEXTS, blocked: 'profile.blocked' }`. */
export const FAILURE_TEXTS = {
  offline: 'failure.offline',
  server: 'failure.server',
  busy: 'failure.busy',
  restricted: 'failure.restricted',
  refused: 'failure.refused',
  account: 'failure.account',
} as const satisfies Record<Failure, TextKey>

/** Whether it is one of these reasons, and none of the feature's own. */
export const isFailure = (why: string): why is Failure => why in FAILURE_TEXTS

/** Whether the same call may succeed later. */
export const isTemporary = (why: string): boolean => why === 'offline' || why === 'server' || why === 'busy'

/** Whether a failed write may have been executed all the same, because its answer was lost. */
export function mayHaveSucceeded(error: unknown): boolean {
  if (error instanceof UnsentError) return error.isRepeated
  return !(error instanceof ApiError) || error.isRepeated || !(error.code === 'account' || isRefusal(error) || isRateLimited(error))
}

/** The server doesn't know this call. A proxy in front of it may respond with its own page, so only the status counts. */
export const isUnknownEndpoint = (error: unknown): boolean => error instanceof ApiError && [404, 405, 501].includes(error.status)

/**
 * Turns a caught error into what the user is told. Nobody sees the error after that, so bugs are reported here, as by `orElse`. If the server has
 * codes of its own for a call, look at `error.code` first.
 */
export function failureOf(error: unknown): Failure {
  rethrowBug(error)
  if (error instanceof ApiError && isRestrictedResponse(error.body)) return 'restricted'
  if (error instanceof ApiError && error.code === 'account') return 'account'
  if (isRefusal(error)) return 'refused'
  if (isServerTrouble(error)) return 'busy'
  if (error instanceof NoList || isBug(error)) return 'server'
  if ((error instanceof ApiError || error instanceof InvalidResponseError) && !error.isForeign) return 'server'
  return 'offline'
}

export const failureText = (error: unknown): (typeof FAILURE_TEXTS)[Failure] => FAILURE_TEXTS[failureOf(error)]
