import { isRefusal } from '#/core/net/request/apiErrors'
import { type Failure, failureOf, mayHaveSucceeded } from '#/core/net/request/failure'
import type { Topic } from '#/core/net/request/topics'
import { isOperationUnsure } from '#/core/net/writing/useOperation'
import { isSessionEnded } from '#/core/session/sessionChange'
import { type Fields, fieldsOf } from '#/lib/readFields'
import { rethrowBug } from '#/lib/rethrowBug'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { type Price, showPurchaseNotice } from './purchases'
import { checkBalance, showShortage } from './wallet/storeSheet'
import { isTooExpensive, requestPayment } from './walletStore'

interface Purchase extends Price {
  path: string
  /** What it changes besides the balances: see `apiRequest`. */
  changes: readonly Topic[]
  json?: object
  /** Whether the response contains what the caller reads. Otherwise, for example for `{}`, it counts as lost. */
  isValidResponse: (response: unknown) => boolean
  /** For a sheet that tells the user about a lost response: the name for `useOperation`. */
  once?: string
}

/**
 * - `short`: the user can't pay, and sees how much is missing
 * - `unsure`: there was no response, so it may be paid. Trying again is safe
 * - `left`: the user has moved on before it was paid, or has signed out. The caller says nothing
 */
export type NotBought = {
  ok: false
  why: 'short' | 'unsure' | 'left' | Failure
  /** What `apiRequest` has thrown, for reasons that only the caller knows. */
  error?: unknown
}

/**
 * Buys something from the server: everything that costs coins or gems, except for what the user gets at the tap (`buyAtOnce` of the wallet).
 * Nothing changes before the server has agreed, and it charges once, however often the user taps. The shown balances follow.
 */
export async function buy(purchase: Purchase): Promise<{ ok: true; response: Fields } | NotBought> {
  const { path, changes, json, isValidResponse, once = `${path} ${JSON.stringify(json)}` } = purchase
  const isStillHere = guardNavigation()
  // What may already be paid isn't charged again, so any balance is enough.
  const balance = isOperationUnsure(once) ? 'enough' : await checkBalance(purchase)
  if (balance === 'short') showShortage(purchase)
  if (balance === 'short' || balance === 'left') return { ok: false, why: balance }
  try {
    return {
      ok: true,
      response: fieldsOf(await requestPayment(path, { method: 'POST', changes: ['wallet', ...changes], json, once, isValidResponse })),
    }
  } catch (error) {
    rethrowBug(error)
    if (isSessionEnded(error)) return { ok: false, why: 'left' }
    if (!isRefusal(error) && mayHaveSucceeded(error)) return { ok: false, why: 'unsure', error }
    if (!isTooExpensive(error)) return { ok: false, why: failureOf(error), error }
    if (isStillHere()) {
      showShortage(purchase)
      return { ok: false, why: 'short' }
    }
    showPurchaseNotice('wallet.refused')
    return { ok: false, why: 'left' }
  }
}
