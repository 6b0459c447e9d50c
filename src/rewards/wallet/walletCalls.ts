import { isRefusal, newOperation, type Operation } from '#/core/net/apiClient'
import { isUnknownEndpoint } from '#/core/net/failure'
import { hasSession } from '#/core/session/tokens'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { requestPayment, useWalletStore } from '../walletStore'

/**
 * `taken`: the user has got it before. `missing`: the server doesn't support this. `unsure`: there was no response, and another tap repeats
 * the same request.
 */
type Granted = 'given' | 'taken' | 'refused' | 'missing' | 'unsure'

/** Requests something that the server grants. */
async function requestGrant(path: string, once: 'ever' | Operation, json?: object): Promise<Granted> {
  try {
    const isValidResponse = (response: unknown) => numberOf(fieldsOf(response).coins) !== null
    await requestPayment(path, { method: 'POST', json, once, isValidResponse })
    return 'given'
  } catch (error) {
    if (isUnknownEndpoint(error)) return 'missing'
    if (!isRefusal(error)) return 'unsure'
    return error.code === 'taken' ? 'taken' : 'refused'
  }
}

/** Exchanges gems for coins, which can't be undone. Repeated calls with the same `operation` are the same exchange. */
export async function exchangeGems(gems: number, operation = newOperation()): Promise<Granted> {
  if (hasSession()) return requestGrant('/me/wallet/exchange', operation, { gems })
  return useWalletStore.getState().exchange(gems) ? 'given' : 'refused'
}

/** Requests the birthday gift, which is available once a year. */
export const claimBirthdayGift = (): Promise<Granted> => requestGrant('/me/birthday', 'ever')
