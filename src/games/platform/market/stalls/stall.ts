import type { ComponentType } from 'react'
import type { TextKey } from '#/core/i18n/translate'
import { FAILURE_TEXTS, type Failure } from '#/core/net/request/failure'
import type { NotBought } from '#/rewards/buy'
import { GEM_WORTH } from '#/rewards/reward'
import type { Currency } from '#/rewards/wallet/storeSheet'

export interface MarketItem {
  id: string
  /** Translated, like all texts here. */
  name: string
  /** 0 for items that everyone has. */
  price: number
  currency: Currency
  owned: boolean
  /** Whether the user is wearing it. */
  equipped: boolean
  /** Neighbouring items with the same group share a heading. */
  group?: string
}

export interface MarketShelf {
  id: string
  label: string
  /** The purpose of the shelf's items, in one sentence. */
  hint: string
  /** The pictures are wider than high. */
  wide?: boolean
  items: MarketItem[]
}

export type WearOutcome = { ok: true } | { ok: false; why: Failure | 'failed' }
export type BuyOutcome =
  | { ok: true }
  /** `owned`: it was bought before, perhaps on another phone. The reasons of `buy` are explained there. */
  | { ok: false; why: NotBought['why'] | 'owned' | 'missing' | 'failed' }

/** Owned ids by the server's kind. */
export type OwnedLists = Record<string, readonly string[] | undefined>

type ItemArt = ComponentType<{ shelf: string; item: MarketItem }>

/**
 * A game's items for sale. A hook of the game, such as `useLudoStall`, returns a new stall whenever an item was bought or put on. The
 * market displays it and calls its functions.
 */
export interface MarketStall {
  id: string
  name: string
  /** The URL of a small picture. */
  icon: string
  shelves: MarketShelf[]
  /** The picture of an item for a tile. It takes the tile's size. */
  Art: ItemArt
  /** A large picture of the item together with everything else that the user wears. */
  Preview: ItemArt
  /** Shows the items that the user wears in this game. */
  Loadout: ComponentType
  /** The prices are being read, so nothing can be bought yet. */
  isPricing?: boolean
  /** Buys the item and puts it on. */
  buy: (shelf: string, item: MarketItem) => Promise<BuyOutcome>
  wear: (shelf: string, item: MarketItem) => Promise<WearOutcome>
  /** The shelf for each of the server's kinds. */
  kinds: Readonly<Record<string, string>>
  /** Applies the server's lists of owned items. */
  absorb: (owned: OwnedLists) => void
}

export const coinWorth = ({ price, currency }: Pick<MarketItem, 'price' | 'currency'>): number =>
  currency === 'gem' ? price * GEM_WORTH : price

export const ownedCount = (items: readonly MarketItem[]): { owned: number; all: number } => ({
  owned: items.filter(({ owned }) => owned).length,
  all: items.length,
})
export const stallOwnedCount = ({ shelves }: Pick<MarketStall, 'shelves'>) => ownedCount(shelves.flatMap(({ items }) => items))

interface FeaturedItem {
  shelf: string
  item: MarketItem
}

/** The items in a stall's window: the most expensive ones that the user doesn't own, from each shelf in turn, then the worn ones. */
export function featuredPicks({ shelves }: Pick<MarketStall, 'shelves'>, count = 4): FeaturedItem[] {
  const upright = shelves.filter(({ wide }) => !wide)
  const wanted = upright.map(({ id, items }) =>
    items
      .filter(({ owned }) => !owned)
      .sort((a, b) => coinWorth(b) - coinWorth(a))
      .map((item) => ({ shelf: id, item })),
  )
  const depth = Math.max(0, ...wanted.map(({ length }) => length))
  const turns = Array.from({ length: depth }, (_, turn) => wanted.flatMap((shelf) => shelf[turn] ?? [])).flat()
  const names = new Set<string>()
  const picks = turns.filter(({ item: { name } }) => names.size < count && !names.has(name) && names.add(name))
  const worn = upright.flatMap(({ id, items }) => items.filter(({ equipped }) => equipped).map((item) => ({ shelf: id, item })))
  return [...picks, ...worn.filter(({ item }) => !names.has(item.name))].slice(0, count)
}

/** The messages after a failed action. */
export const MARKET_ERROR_KEYS = {
  ...FAILURE_TEXTS,
  offline: 'market.offline',
  refused: 'market.fail',
  unsure: 'market.unsure',
  owned: 'market.owned.before',
  missing: 'market.missing',
  failed: 'market.fail',
  wear: 'market.useFailed',
} as const satisfies Record<string, TextKey>
