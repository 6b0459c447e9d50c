import type { ComponentType } from 'react'
import type { Currency } from '#/rewards/wallet/storeSheet'
import type { TextKey } from '#/ui/i18n/translate'

export interface MarketItem {
  id: string
  /** Translated, as every text here. */
  name: string
  /** 0 for what everybody has. */
  price: number
  currency: Currency
  owned: boolean
  /** Worn now. */
  equipped: boolean
  /** Neighbours with the same one stand under one heading. */
  group?: string
}

export interface MarketShelf {
  id: string
  label: string
  /** What the things on it are for, in a sentence. */
  hint: string
  /** Its pictures are landscapes. */
  wide?: boolean
  items: MarketItem[]
}

export type WearOutcome = { ok: true } | { ok: false; why: 'offline' | 'failed' }
export type BuyOutcome =
  | { ok: true }
  /** `unsure`: no answer came, so it may be paid. To try again is safe. `owned`: it was bought before, perhaps on another phone. */
  | { ok: false; why: 'offline' | 'unsure' | 'owned' | 'missing' | 'failed' }
  /** `need`: so much is missing, at least 1. */
  | { ok: false; why: 'short'; need: number; currency: Currency }

/** Owned ids, by the server's kind. */
export type OwnedLists = Record<string, readonly string[] | undefined>

type ItemArt = ComponentType<{ shelf: string; item: MarketItem }>

/**
 * What a game sells. The game builds it anew whenever something was bought or put on; the market shows it and calls it. A hook gives it,
 * such as `useLudoStall`.
 */
export interface MarketStall {
  id: string
  name: string
  /** The address of a small picture. */
  icon: string
  shelves: MarketShelf[]
  /** The thing in a tile, whose size it takes. */
  Art: ItemArt
  /** The thing with all else that is worn, large. */
  Preview: ItemArt
  /** What is worn in this game. */
  Loadout: ComponentType
  /** Buys it and puts it on. */
  buy: (shelf: string, item: MarketItem) => Promise<BuyOutcome>
  wear: (shelf: string, item: MarketItem) => Promise<WearOutcome>
  /** The shelf of each of the server's kinds. */
  kinds: Readonly<Record<string, string>>
  /** Takes over what the server says is owned. */
  absorb: (owned: OwnedLists) => void
}

/** How dear a gem's worth of goods is beside what costs coins. Nobody changes gems at this rate. */
const GEM_WEIGHT = 30
export const coinWorth = ({ price, currency }: Pick<MarketItem, 'price' | 'currency'>): number =>
  currency === 'gem' ? price * GEM_WEIGHT : price

export const ownedCount = (items: readonly MarketItem[]): { owned: number; all: number } => ({
  owned: items.filter(({ owned }) => owned).length,
  all: items.length,
})
export const stallOwnedCount = ({ shelves }: Pick<MarketStall, 'shelves'>) => ownedCount(shelves.flatMap(({ items }) => items))

interface FeaturedItem {
  shelf: string
  item: MarketItem
}

/** What a stall puts in its window: the dearest of what isn't owned, from each shelf in turn, then what is worn. */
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

/** What the sheets say when it didn't work. */
export const MARKET_ERROR_KEYS = {
  offline: 'market.offline',
  unsure: 'market.unsure',
  owned: 'market.owned.before',
  missing: 'market.missing',
  failed: 'market.fail',
  wear: 'market.useFailed',
} as const satisfies Record<string, TextKey>
