import { apiRequest } from '#/core/net/request/apiClient'
import { dedupe } from '#/core/net/request/dedupe'
import { fieldsOf, mapOf, numberOf } from '#/lib/readFields'
import { FOOTBALL_KINDS, FOOTBALL_PRICES, type FootballKind, type KitPrice } from '../kitCatalogue'

export type FootballPrices = Record<FootballKind, Record<string, KitPrice>>

/** Combines the server's prices with the app's own, which stay for kinds that the server doesn't send. */
function readPrices(reply: unknown): FootballPrices {
  const data = fieldsOf(fieldsOf(reply).data)
  const priceOf = (entry: unknown): KitPrice => {
    const { coins, gems, free } = fieldsOf(entry)
    return { coins: numberOf(coins) ?? 0, gems: numberOf(gems) ?? 0, free: free === true }
  }
  const sent = FOOTBALL_KINDS.filter((kind) => kind in data).map((kind) => [kind, mapOf(data[kind], priceOf)])
  return { ...FOOTBALL_PRICES, ...Object.fromEntries(sent) }
}

let known: FootballPrices = FOOTBALL_PRICES

/** The latest known prices, which may have changed since. */
export const footballPrices = (): FootballPrices => known

/** Throws the errors of `apiRequest`. */
export const loadFootballPrices = dedupe(async (): Promise<FootballPrices> => {
  known = readPrices(await apiRequest('/games/football/shop', { reads: [] }))
  return known
})

/** Undefined for items that aren't sold. */
export const footballPriceOf = (prices: FootballPrices, kind: FootballKind, id: string): KitPrice | undefined =>
  prices[kind][id] ?? FOOTBALL_PRICES[kind][id]
