import { apiRequest } from '#/core/net/apiClient'
import { isRefusal } from '#/core/net/apiErrors'
import { failureOf, mayHaveSucceeded } from '#/core/net/failure'
import { trackChanges } from '#/core/net/openReads'
import { fieldsOf, listOf } from '#/lib/readFields'
import { ownedIn, type Price } from '#/rewards/purchases'
import { canPay, confirmMissing, getMissingAmount } from '#/rewards/wallet/storeSheet'
import { applyWalletSnapshot, syncWallet, useWalletStore } from '#/rewards/walletStore'
import type { BuyOutcome, MarketItem } from './stalls/stall'

const isValidResponse = (response: unknown) => {
  const { owned, coins, gems } = fieldsOf(response)
  return (owned ?? coins ?? gems) != null
}

export type Refusal = Exclude<BuyOutcome, { ok: true }>

/** If the purchase succeeds, the server also returns its lists of owned items. */
type PaidOutcome = { ok: true; owned: unknown } | Refusal

/** What the user has bought. */
export const itemPurchases = trackChanges()

/** Buys an item. Nothing changes before the server has agreed. */
export async function buyItem(path: string, { price, currency }: Price, json?: object): Promise<PaidOutcome> {
  const insufficientBalance = (need: number): Refusal => ({ ok: false, why: 'short', need: Math.max(1, need), currency })
  const missing = await confirmMissing({ price, currency })
  // The user has left the sheet, so nothing is bought.
  if (missing === null) return { ok: false, why: 'failed' }
  if (missing > 0) return insufficientBalance(missing)
  try {
    // Not `requestPayment`, which reads the balances at once: after a lost response, an item that was paid for would seem too expensive until
    // `recheckPurchase` has read what the user owns.
    const response = await apiRequest(path, { method: 'POST', json, once: true, isValidResponse })
    itemPurchases.note()
    applyWalletSnapshot(response)
    return { ok: true, owned: fieldsOf(response).owned }
  } catch (error) {
    if (!isRefusal(error)) return { ok: false, why: mayHaveSucceeded(error) ? 'unsure' : failureOf(error) }
    // The actual balance may be lower than the one shown.
    await syncWallet.runAgain()
    if (error.code === 'insufficient_balance' || error.code === 'insufficient_gems')
      return insufficientBalance(getMissingAmount({ price, currency }))
    // An earlier attempt may have just bought it, and its response was lost.
    if (error.code === 'owned') return error.isRepeated ? { ok: true, owned: undefined } : { ok: false, why: 'owned' }
    return { ok: false, why: error.status === 404 ? 'missing' : failureOf(error) }
  }
}

/** The owned ids of a kind as listed by the server. Without a list: the known ids and the ones just bought. */
export const mergeOwnedIds = (serverValue: unknown, known: readonly string[], bought: readonly string[]): string[] =>
  listOf<string>(serverValue, 'string') ?? [...new Set([...known, ...bought])]

/** For the stalls. `known`: the user's previous items of this kind. `owned`: all their items of this kind now. */
export async function buyStallItem(
  kind: string,
  item: MarketItem,
  known: readonly string[],
): Promise<{ ok: true; owned: string[] } | Refusal> {
  const bought = await buyItem('/games/cosmetics', item, { kind, ref: item.id })
  return bought.ok ? { ok: true, owned: mergeOwnedIds(bought.owned, known, [item.id]) } : bought
}

interface Cosmetic extends Price {
  /** The server's name for this kind of item. */
  kind: string
  id: string
  getOwnedIds: () => readonly string[]
  /** Gives the item to the user, and puts it on if needed. */
  addItem: () => unknown
  /** Called if the server refuses the purchase. Takes the item away again. */
  removeItem: () => unknown
  /** The server's list replaces the local one. */
  replaceOwnedIds: (owned: string[]) => unknown
}

/**
 * Buys at once. Returns false without a change if the item is already owned or seems too expensive. If it seems too expensive, the server is
 * asked: either the user can pay after all and gets the item, or they are told how much is missing.
 */
export function buyCosmetic(item: Cosmetic): boolean {
  const { kind, id, price, currency, getOwnedIds, addItem, removeItem, replaceOwnedIds } = item
  if (getOwnedIds().includes(id)) return false
  if (getMissingAmount(item) > 0) {
    void canPay(item).then((can) => can && buyCosmetic(item))
    return false
  }
  return useWalletStore.getState().buy({
    price,
    currency,
    path: '/games/cosmetics',
    json: { kind, ref: id },
    take: addItem,
    done: (response) => {
      const list = ownedIn(fieldsOf(response).owned, kind)
      if (list) replaceOwnedIds(list)
    },
    undo: removeItem,
  })
}
