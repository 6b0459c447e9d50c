import { isRefusal } from '#/core/net/apiErrors'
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
async function requestGrant(path: string, once: true | string, json?: object): Promise<Granted> {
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

/** The name of an exchange, for `useOperation`. */
export const exchangeOperation = (gems: number): string => `swap ${gems}`
/** Exchanges gems for coins, which can't be undone. */
export async function exchangeGems(gems: number): Promise<Granted> {
  if (hasSession()) return requestGrant('/me/wallet/exchange', exchangeOperation(gems), { gems })
  return useWalletStore.getState().exchange(gems) ? 'given' : 'refused'
}

/** Requests the birthday gift, which is available once a year. */
export const claimBirthdayGift = (): Promise<Granted> => requestGrant('/me/birthday', true)
