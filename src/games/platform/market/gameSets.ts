import { create } from 'zustand'
import type { Bilingual } from '#/core/i18n/locale'
import { apiRequest } from '#/core/net/request/apiClient'
import { dedupe } from '#/core/net/request/dedupe'
import { resetPerUser } from '#/core/storage/persistedStore'
import { fieldsOf, listOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { rethrowBug } from '#/lib/rethrowBug'
import type { Currency } from '#/rewards/wallet/storeSheet'
import { buyInMarket, mergeOwnedIds, type Refusal } from './cosmetics'
import { coinWorth, type MarketItem, type MarketStall, type OwnedLists, type WearOutcome } from './stalls/stall'

/** Items of one or more games, sold together at a lower price. */
export interface GameSet {
  id: string
  name: Bilingual
  currency: Currency
  price: number
  /** The price of all items if bought separately. */
  sum: number
  /** How many sets are left. A set is offered while there are any. */
  left: number
  items: { kind: string; ref: string; owned: boolean }[]
}

export const useGameSetsStore = create<{ sets: GameSet[] }>()(() => ({ sets: [] }))
resetPerUser(useGameSetsStore)

function readSet(value: unknown): GameSet | [] {
  const { id, name, currency, price, sum, left, items } = fieldsOf(value)
  const { fa, en } = fieldsOf(name)
  const key = textOf(id) ?? numberOf(id)?.toString()
  if (!key) return []
  return {
    id: key,
    name: { fa: textOf(fa) ?? textOf(en) ?? '', en: textOf(en) ?? textOf(fa) ?? '' },
    currency: currency === 'gem' ? 'gem' : 'coin',
    price: numberOf(price) ?? 0,
    sum: numberOf(sum) ?? 0,
    left: numberOf(left) ?? 0,
    items: optionalList<object>(items, 'object').map((item) => {
      const { kind, ref, owned } = fieldsOf(item)
      return { kind: textOf(kind) ?? '', ref: textOf(ref) ?? '', owned: owned === true }
    }),
  }
}

/** Reads the sets. Simultaneous callers share one request. If it fails, the old list stays, and this resolves to false. */
export const loadGameSets = dedupe(async () => {
  const response = await apiRequest('/games/sets', { reads: ['games'] }).catch(() => null)
  const list = listOf<object>(fieldsOf(response).data ?? response, 'object')
  if (list) useGameSetsStore.setState({ sets: list.flatMap(readSet) })
  return list !== null
})

export interface SetLine {
  stall: MarketStall
  shelf: string
  item: MarketItem
}

/** Finds the items of a set in the stalls. Null if this version of the app doesn't know one of them. */
export function resolveSetItems({ items }: GameSet, stalls: readonly MarketStall[]): SetLine[] | null {
  const lines = items.flatMap(({ kind, ref }): SetLine | [] => {
    const stall = stalls.find(({ kinds }) => Object.hasOwn(kinds, kind))
    const shelf = stall?.shelves.find(({ id }) => id === stall.kinds[kind])
    const item = shelf?.items.find(({ id }) => id === ref)
    return stall && shelf && item ? { stall, shelf: shelf.id, item } : []
  })
  return lines.length === items.length && lines.length ? lines : null
}

/** The price of the set's missing items if bought separately, in the set's currency. */
export function separatePrice({ items, sum, currency }: GameSet, lines: readonly SetLine[]): number {
  const missing = lines.filter(({ item }, place) => !(item.owned || items[place]!.owned))
  if (missing.length === lines.length) return sum
  const coins = missing.reduce((all, { item }) => all + coinWorth(item), 0)
  return Math.round(coins / coinWorth({ price: 1, currency }))
}

/** Buys the whole set, and puts on all its items. */
export async function buyGameSet(set: GameSet, lines: readonly SetLine[]): Promise<{ ok: true } | Refusal> {
  const bought = await buyInMarket(`/games/sets/${encodeURIComponent(set.id)}`, { price: set.price, currency: set.currency })
  if (!bought.ok) return bought
  const lists = fieldsOf(bought.owned)
  for (const stall of new Set(lines.map((line) => line.stall))) {
    const kinds = Object.entries(stall.kinds).filter(([kind]) => set.items.some((item) => item.kind === kind))
    const owned = kinds.map(([kind, shelf]) => {
      const known = stall.shelves.find(({ id }) => id === shelf)?.items.filter((item) => item.owned && item.price) ?? []
      const refs = set.items.filter((item) => item.kind === kind).map(({ ref }) => ref)
      return [
        kind,
        mergeOwnedIds(
          lists[kind],
          known.map(({ id }) => id),
          refs,
        ),
      ]
    })
    stall.absorb(Object.fromEntries(owned) as OwnedLists)
  }
  // An item that can't be put on now is owned all the same.
  await wearGameSet(lines).catch(rethrowBug)
  return { ok: true }
}

/** Puts on all items of an owned set. Returns the last failure, if any. */
export async function wearGameSet(lines: readonly SetLine[]): Promise<WearOutcome> {
  let outcome: WearOutcome = { ok: true }
  // One after the other, because the server stores one outfit.
  for (const { stall, shelf, item } of lines) {
    const worn = await stall.wear(shelf, item)
    if (!worn.ok) outcome = worn
  }
  return outcome
}
