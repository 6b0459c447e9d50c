import { apiRequest, isRefusal, newOperation, type Operation } from '#/core/net/apiClient'
import { isUnknownEndpoint } from '#/core/net/failure'
import { hasSession } from '#/core/session/tokens'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { applyWalletSnapshot, syncWallet, useWalletStore, type WalletSnapshot } from '../walletStore'

/**
 * `taken`: the user has got it before. `missing`: the server doesn't support this. `unsure`: there was no response, and another tap repeats
 * the same request.
 */
type Granted = 'given' | 'taken' | 'refused' | 'missing' | 'unsure'

/** Requests something that the server grants. Its response contains the new balances. */
async function ask(path: string, once: 'ever' | Operation, json?: object): Promise<Granted> {
  const requestedAt = performance.now()
  try {
    const isValidResponse = (response: unknown) => numberOf(fieldsOf(response).coins) !== null
    const response = await apiRequest(path, { method: 'POST', json, once, isValidResponse })
    // The caller shows the new balances right afterwards.
    if (!applyWalletSnapshot(response as WalletSnapshot, requestedAt)) await syncWallet.afresh()
    return 'given'
  } catch (error) {
    if (isUnknownEndpoint(error)) return 'missing'
    // The server's balances may differ from the shown ones.
    const known = syncWallet()
    if (!isRefusal(error)) return 'unsure'
    await known
    return error.code === 'taken' ? 'taken' : 'refused'
  }
}

/** Exchanges gems for coins, which can't be undone. Repeated calls with the same `operation` are the same exchange. */
export async function exchangeGems(gems: number, operation = newOperation()): Promise<Granted> {
  if (hasSession()) return ask('/me/wallet/exchange', operation, { gems })
  return useWalletStore.getState().exchange(gems) ? 'given' : 'refused'
}

/** Requests the birthday gift, which is available once a year. */
export const claimBirthdayGift = (): Promise<Granted> => ask('/me/birthday', 'ever')
