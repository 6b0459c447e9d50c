import { ApiError } from '#/core/net/request/apiErrors'
import { fieldsOf, optionalList } from '#/lib/readFields'
import { buy } from '#/rewards/buy'
import type { Price } from '#/rewards/purchases'
import type { BuyOutcome, MarketItem } from './stalls/stall'

const isValidResponse = (response: unknown) => {
  const { owned, coins, gems } = fieldsOf(response)
  return (owned ?? coins ?? gems) != null
}

export type Refusal = Exclude<BuyOutcome, { ok: true }>

/** Buys an item or a set. `owned`: the server's lists of what the user has now. */
export async function buyInMarket(path: string, price: Price, json?: object): Promise<{ ok: true; owned: unknown } | Refusal> {
  const bought = await buy({ ...price, path, changes: ['games'], json, isValidResponse })
  if (bought.ok) {
    return { ok: true, owned: bought.response.owned }
  }
  const { why, error } = bought
  if (why !== 'refused' || !(error instanceof ApiError)) return { ok: false, why }
  // An earlier attempt may have just bought it, and its response was lost.
  if (error.code === 'owned') return error.isRepeated ? { ok: true, owned: undefined } : { ok: false, why: 'owned' }
  return { ok: false, why: error.status === 404 ? 'missing' : why }
}

/** All owned ids of a kind after a purchase. The server's list may lack some, because the response to a repeated request is an old one. */
export const mergeOwnedIds = (serverValue: unknown, known: readonly string[], bought: readonly string[]): string[] => [
  ...new Set([...optionalList<string>(serverValue, 'string'), ...known, ...bought]),
]

/** For the stalls. `readKnown` returns the user's other items of this kind. `owned`: all their items of this kind now. */
export async function buyStallItem(
  kind: string,
  { id, price, currency }: Pick<MarketItem, 'id' | 'price' | 'currency'>,
  readKnown: () => readonly string[],
): Promise<{ ok: true; owned: string[] } | Refusal> {
  const bought = await buyInMarket('/games/cosmetics', { price, currency }, { kind, ref: id })
  return bought.ok ? { ok: true, owned: mergeOwnedIds(bought.owned, readKnown(), [id]) } : bought
}
