import { create } from 'zustand'
import { apiRequest } from '#/core/net/apiClient'
import { sharedRead } from '#/core/net/sharedRead'
import { fromServer } from '#/core/net/withoutAccount'
import { forgetWithOwner } from '#/lib/keptStore'
import { fieldsOf, listOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import type { Currency } from '#/rewards/wallet/storeSheet'
import type { Bilingual } from '#/ui/i18n/locale'
import { buyAtCounter, ownedNow, type Refusal } from './cosmetics'
import type { MarketItem, MarketStall, OwnedLists } from './stalls/stall'

/** Things of one or more games that are sold together for less. */
export interface GameSet {
  id: string
  name: Bilingual
  currency: Currency
  price: number
  /** What they cost one by one. */
  sum: number
  /** It is offered while there are some. */
  left: number
  items: { kind: string; ref: string; owned: boolean }[]
}

interface GameSets {
  sets: GameSet[]
  /** The server has been asked, whatever it said. */
  loaded: boolean
}

export const useGameSetsStore = create<GameSets>()(() => ({ sets: [], loaded: false }))
forgetWithOwner(useGameSetsStore)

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

/** Asks for the sets; who calls meanwhile shares the answer. Without one, the last list stays. */
export const loadGameSets = sharedRead(() =>
  fromServer(undefined, async () => {
    const reply = await apiRequest('/games/sets').catch(() => null)
    const list = listOf<object>(Array.isArray(reply) ? reply : fieldsOf(reply).data, 'object')
    useGameSetsStore.setState({ loaded: true, ...(list && { sets: list.flatMap(readSet) }) })
  }),
)

export interface SetLine {
  stall: MarketStall
  shelf: string
  item: MarketItem
}

/** What a set holds, as the stalls know it. Null when one of its things is of a game, or of a day, that this app doesn't know. */
export function resolveSetItems({ items }: GameSet, stalls: readonly MarketStall[]): SetLine[] | null {
  const lines = items.flatMap(({ kind, ref }): SetLine | [] => {
    const stall = stalls.find(({ kinds }) => Object.hasOwn(kinds, kind))
    const shelf = stall?.shelves.find(({ id }) => id === stall.kinds[kind])
    const item = shelf?.items.find(({ id }) => id === ref)
    return stall && shelf && item ? { stall, shelf: shelf.id, item } : []
  })
  return lines.length === items.length && lines.length ? lines : null
}

/** What is still missing of a set costs so much one by one. */
export const worthOfSet = ({ items, sum }: GameSet, lines: readonly SetLine[]): number =>
  lines.reduce((left, { item }, place) => (item.owned || items[place]!.owned ? left - item.price : left), sum)

/** Buys all of it and puts it on, stall by stall. */
export async function buyGameSet(set: GameSet, lines: readonly SetLine[]): Promise<{ ok: true } | Refusal> {
  const bought = await buyAtCounter(`/games/sets/${encodeURIComponent(set.id)}`, set)
  if (!bought.ok) return bought
  const lists = fieldsOf(bought.owned)
  for (const stall of new Set(lines.map((line) => line.stall))) {
    const kinds = Object.entries(stall.kinds).filter(([kind]) => set.items.some((item) => item.kind === kind))
    const owned = kinds.map(([kind, shelf]) => {
      const known = stall.shelves.find(({ id }) => id === shelf)?.items.filter((item) => item.owned) ?? []
      const refs = set.items.filter((item) => item.kind === kind).map(({ ref }) => ref)
      return [
        kind,
        ownedNow(
          lists[kind],
          known.map(({ id }) => id),
          refs,
        ),
      ]
    })
    stall.absorb(Object.fromEntries(owned) as OwnedLists)
  }
  // One after the other: the server keeps one outfit. What can't be put on now is theirs all the same.
  for (const { stall, shelf, item } of lines) await stall.wear(shelf, item).catch(() => {})
  return { ok: true }
}
