import { formatNum } from '#/core/i18n/format'
import { getLocale } from '#/core/i18n/locale'
import { translate } from '#/core/i18n/translate'
import { isRefusal } from '#/core/net/request/apiErrors'
import { type Failure, failureOf, isUnknownEndpoint, mayHaveSucceeded } from '#/core/net/request/failure'
import { GEM_TO_COIN } from '#/core/rules/gemToCoin'
import { orLocal } from '#/core/session/withoutAccount'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { rethrowBug } from '#/lib/rethrowBug'
import { requestPayment, useWalletStore } from '../walletStore'
import { useLedgerStore } from './ledgerStore'

/**
 * `taken`: the user has got it before. `missing`: the server doesn't support this. `unsure`: there was no response, and another tap repeats
 * the same request.
 */
type Granted = 'given' | 'taken' | 'missing' | 'unsure' | Failure

/** Requests something that the server grants. */
async function requestGrant(path: string, once: true | string, json?: object): Promise<Granted> {
  try {
    const isValidResponse = (response: unknown) => numberOf(fieldsOf(response).coins) !== null
    await requestPayment(path, { method: 'POST', changes: ['wallet'], json, once, isValidResponse })
    return 'given'
  } catch (error) {
    rethrowBug(error)
    if (isUnknownEndpoint(error)) return 'missing'
    if (isRefusal(error)) return error.code === 'taken' ? 'taken' : 'refused'
    return mayHaveSucceeded(error) ? 'unsure' : failureOf(error)
  }
}

/** The name of an exchange, for `useOperation`. */
export const exchangeOperation = (gems: number): string => `swap ${gems}`
/** Exchanges gems for coins, which can't be undone. */
export const exchangeGems = orLocal(
  (gems: number) => requestGrant('/me/wallet/exchange', exchangeOperation(gems), { gems }),
  async (gems) => {
    if (!useWalletStore.getState().exchange(gems)) return 'refused'
    const note = translate(getLocale(), 'wallet.log.swap', { n: formatNum(gems) })
    useLedgerStore.getState().add({ kind: 'exchange', amount: gems * GEM_TO_COIN, currency: 'coin', note })
    return 'given'
  },
)

/** Requests the birthday gift, which is available once a year. */
export const claimBirthdayGift = (): Promise<Granted> => requestGrant('/me/birthday', true)
