import { ApiError, apiRequest, type Deed, isRefusal, newDeed } from '#/core/net/apiClient'
import { countsHere } from '#/core/net/withoutAccount'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { applyWalletSnapshot, syncWallet, useWalletStore, type WalletSnapshot } from '../walletStore'

/** `missing`: this server has no such thing to give. `unsure`: there was no answer, and the same tap again asks for the same. */
type Granted = 'given' | 'refused' | 'missing' | 'unsure'

/** What stands before a server may say so with a page of its own. */
const isMissing = (error: unknown) => error instanceof ApiError && [404, 405, 501].includes(error.status)

/** Asks for what the server gives by itself: it answers with the new balances. */
async function ask(path: string, once: 'ever' | Deed, json?: object): Promise<Granted> {
  const askedAt = performance.now()
  try {
    const isAnswer = (reply: unknown) => numberOf(fieldsOf(reply).coins) !== null
    const reply = await apiRequest(path, { method: 'POST', json, once, isAnswer })
    // Whoever asked shows the new balances.
    if (!applyWalletSnapshot(reply as WalletSnapshot, askedAt)) await syncWallet.afresh()
    return 'given'
  } catch (error) {
    if (isMissing(error)) return 'missing'
    // It may hold something else than is shown.
    const known = syncWallet()
    if (!isRefusal(error)) return 'unsure'
    await known
    return 'refused'
  }
}

/** Turns gems into coins: there is no way back. Within one `deed` it is the same swap, however often it is asked for. */
export async function exchangeGems(gems: number, deed = newDeed()): Promise<Granted> {
  if (!countsHere()) return ask('/me/wallet/exchange', deed, { gems })
  return useWalletStore.getState().exchange(gems) ? 'given' : 'refused'
}

/** The gift of the person's birthday, once a year. */
export const askBirthdayGift = (): Promise<Granted> => ask('/me/birthday', 'ever')
