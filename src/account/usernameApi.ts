/*
 * Checks, quotes, changes and buys usernames. `checkUsername` judges a text on the phone alone,
 * while the other functions ask the server and turn its untyped responses into typed values.
 * `changeUsername` and `buyHandle` map refusals to reasons that the caller can show. If a request
 * may have succeeded despite its error, both read the account to see whether the name already
 * belongs to the user.
 */
import type { Bilingual } from '#/core/i18n/locale'
import { apiRequest } from '#/core/net/request/apiClient'
import { ApiError, isRateLimited } from '#/core/net/request/apiErrors'
import { type Failure, failureOf, mayHaveSucceeded } from '#/core/net/request/failure'
import { checkWords } from '#/core/rules/checkWords'
import { normalizeUsername } from '#/core/signIn/typedIdentity'
import { fieldsOf, idOf, numberOf, readList, textOf } from '#/lib/readFields'
import { SECOND } from '#/lib/time'
import { buy, type NotBought } from '#/rewards/buy'

const RESERVED = ['admin', 'support', 'kivora', 'kv', 'help', 'official', 'root', 'me', 'settings', 'about', 'terms', 'privacy']

/** Why a text can't be a username; null if it is valid as far as the phone knows. */
export function checkUsername(text: string): 'short' | 'long' | 'shape' | 'reserved' | 'words' | null {
  // The first failed test decides, so a name of two characters that starts with a digit is
  // `short`, not `shape`. Lengths from 3 to 20 pass.
  const name = normalizeUsername(text)
  if (name.length < 3) return 'short'
  if (name.length > 20) return 'long'
  if (!/^[a-z][a-z0-9_]*$/.test(name)) return 'shape'
  if (RESERVED.includes(name)) return 'reserved'
  return checkWords(name, 'username').verdict === 'block' ? 'words' : null
}

/** After a lost response, this shows whether the change was made. */
async function isAccountNamed(name: string): Promise<boolean> {
  // If this request fails too, the result is false and callers report their original error. The
  // comparison is exact, so `name` must be spelled as the server stores it.
  const { user } = fieldsOf(await apiRequest('/me', { reads: ['account'], timeout: 5 * SECOND }).catch(() => null))
  return fieldsOf(user).username === name
}

type UsernameOutcome = { ok: true } | { ok: false; why: 'taken' | 'invalid' | 'cooldown' | Failure; retryAt?: number }

export async function changeUsername(username: string): Promise<UsernameOutcome> {
  try {
    await apiRequest('/me/username', { method: 'PATCH', changes: ['account', 'invites'], json: { username }, once: true })
    return { ok: true }
  } catch (error) {
    // Comes before the error is sorted, or a change that went through would be reported as a
    // failure.
    if (mayHaveSucceeded(error) && (await isAccountNamed(username))) return { ok: true }
    if (!(error instanceof ApiError)) return { ok: false, why: failureOf(error) }
    // `retryAt` is left undefined if the response names no time.
    if (isRateLimited(error)) return { ok: false, why: 'cooldown', retryAt: numberOf(fieldsOf(error.body).retry_at) ?? undefined }
    return { ok: false, why: error.status === 409 ? 'taken' : error.status === 422 ? 'invalid' : failureOf(error) }
  }
}

/** The server's data about a name. Some names cost gems. */
export interface HandleQuote {
  handle: string
  available: boolean
  /** In gems; 0 for a free name. */
  price: number
  tier: Bilingual | null
  /** Why it isn't available: `taken`, `sold`, `held`, `shape`, `words` or `cooldown`. */
  reason?: string | null
}

export async function quoteHandle(name: string): Promise<HandleQuote | { why: Failure }> {
  try {
    const quote = fieldsOf(await apiRequest(`/handles/quote?name=${encodeURIComponent(name)}`, { reads: [] }))
    // A tier needs its name in both languages; with only one of them it becomes null.
    const [fa, en] = [textOf(fieldsOf(quote.tier).fa), textOf(fieldsOf(quote.tier).en)]
    return {
      handle: textOf(quote.handle) ?? '',
      available: quote.available === true,
      price: numberOf(quote.price) ?? 0,
      tier: fa && en ? { fa, en } : null,
      reason: textOf(quote.reason),
    }
  } catch (error) {
    return { why: failureOf(error) }
  }
}

export interface HandlePage {
  data: { handle: string; price: number }[]
  cursor: string | null
}

/** Special names for sale. Throws if there is no response. */
export async function listHandles(cursor?: string | null): Promise<HandlePage> {
  // A null, missing or empty cursor requests the first page.
  const { data, meta } = fieldsOf(await apiRequest(`/handles${cursor ? `?cursor=${encodeURIComponent(cursor)}` : ''}`, { reads: [] }))
  // An entry without a text as its handle is left out, and one without a price costs 0.
  const names = readList(data, ({ handle, price }) => (typeof handle === 'string' ? { handle, price: numberOf(price) ?? 0 } : null))
  return { data: names, cursor: idOf(fieldsOf(meta).cursor) }
}

/** The reasons of `buy` are explained there. */
type HandleOutcome = { ok: true } | { ok: false; why: 'sold' | 'invalid' | 'cooldown' | NotBought['why'] }

export async function buyHandle(handle: string, price: number): Promise<HandleOutcome> {
  // Compared with null because a balance of 0 is valid after spending the last gems.
  const isValidResponse = (response: unknown) => numberOf(fieldsOf(response).diamonds) !== null
  const bought = await buy({
    price,
    currency: 'gem',
    path: '/me/handle',
    changes: ['account', 'invites'],
    json: { handle },
    isValidResponse,
  })
  if (bought.ok) return { ok: true }
  const { why, error } = bought
  // A purchase whose response was lost still counts if the account already bears the name.
  if (error && mayHaveSucceeded(error) && (await isAccountNamed(handle))) return { ok: true }
  // An unsure outcome must stay unsure, whatever the status says. Errors other than `ApiError`
  // have no status to sort by, so the reason from `buy` is kept.
  if (why === 'unsure' || !(error instanceof ApiError)) return { ok: false, why }
  if (isRateLimited(error)) return { ok: false, why: 'cooldown' }
  // 409 means that somebody else has the name and 422 that the server refuses it; any other status
  // keeps the reason from `buy`.
  return { ok: false, why: error.status === 409 ? 'sold' : error.status === 422 ? 'invalid' : why }
}
