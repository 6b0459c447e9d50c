import { DICE_SKINS } from '#/games/dice/diceSkins'
import { FOOTBALL_PRICES, type FootballKind } from '#/games/football/kitCatalogue'
import {
  LASTLIGHT_GUN_PRICES,
  LASTLIGHT_LOOK_KINDS,
  LASTLIGHT_LOOK_SLOTS,
  LASTLIGHT_LOOKS,
  LASTLIGHT_PART_PRICES,
} from '#/games/lastlight/lastlightArmoury'
import { LUDO_PAWN_LIST } from '#/games/ludo/stall/ludoPawnSets'
import { LUDO_BOARD_LIST } from '#/games/ludo/stall/ludoThemes'
import type { Currency } from '#/rewards/wallet/storeSheet'
import { AVATARS } from '#/ui/identity/avatars'
import { Failure, route } from '../route'
import type { User, World } from '../world'
import { holdingsOf } from './session'

interface Price {
  price: number
  currency: Currency
}
const coinPrice = (price: number): Price => ({ price, currency: 'coin' })

const LISTS: Record<string, readonly { id: string; price: number; currency?: Currency }[]> = {
  dice: DICE_SKINS,
  pawn: LUDO_PAWN_LIST,
  board: LUDO_BOARD_LIST,
  avatar: AVATARS,
  ...Object.fromEntries(LASTLIGHT_LOOK_SLOTS.map((slot) => [LASTLIGHT_LOOK_KINDS[slot], LASTLIGHT_LOOKS[slot]])),
}
const TABLES: Record<string, Readonly<Record<string, number>>> = { llgun: LASTLIGHT_GUN_PRICES, llpart: LASTLIGHT_PART_PRICES }

/** All items for sale, by type. */
export const GOODS: readonly (readonly [kind: string, refs: readonly string[]])[] = [
  ...Object.entries(LISTS).map(([kind, list]) => [kind, list.map(({ id }) => id)] as const),
  ...Object.entries({ ...TABLES, ...FOOTBALL_PRICES }).map(([kind, prices]) => [kind, Object.keys(prices)] as const),
]

function priceOf(kind: string, ref: string): Price {
  const football = FOOTBALL_PRICES[kind as FootballKind]?.[ref]
  if (football) return football.gems ? { price: football.gems, currency: 'gem' } : coinPrice(football.coins)
  const listed = LISTS[kind]?.find(({ id }) => id === ref)
  // Reactions, and any item that a test invents.
  return listed ? { currency: 'coin', ...listed } : coinPrice(TABLES[kind]?.[ref] ?? 60)
}

/** A user's items of one type. */
export const ownedOf = (world: World, user: User, kind: string): string[] => world.dataOf(`cosmetics.${user.id}.${kind}`, () => [])

function payPrice(user: User, { price, currency }: Price): void {
  const holdings = holdingsOf(user)
  const purse = currency === 'gem' ? 'diamonds' : 'coins'
  if (holdings[purse] < price) throw new Failure(409, currency === 'gem' ? 'insufficient_gems' : 'insufficient_balance')
  holdings[purse] -= price
}
const balances = (user: User) => ({ coins: holdingsOf(user).coins, gems: holdingsOf(user).diamonds })

interface Bundle {
  id: string
  name: { fa: string; en: string }
  price: number
  items: [kind: string, ref: string][]
}

/** All items of a set have prices in the same currency. */
const SETS: Bundle[] = [
  {
    id: 'stone',
    name: { fa: 'سنگ و سایه', en: 'Stone and shade' },
    price: 800,
    items: [
      ['dice', 'obsidian'],
      ['board', 'quarry'],
    ],
  },
  {
    id: 'evening',
    name: { fa: 'شب‌نشینی', en: 'Evening' },
    price: 1800,
    items: [
      ['dice', 'amber'],
      ['pawn', 'crystal'],
      ['board', 'ebony'],
    ],
  },
  {
    id: 'garden',
    name: { fa: 'باغ', en: 'Garden' },
    price: 2600,
    items: [
      ['dice', 'jade'],
      ['pawn', 'ninja'],
      ['board', 'ivy'],
    ],
  },
  {
    id: 'final',
    name: { fa: 'فینال', en: 'Cup final' },
    price: 290,
    items: [
      ['ball', 'gold'],
      ['stadium', 'night'],
    ],
  },
]

function setCard(world: World, user: User, { id, name, price, items }: Bundle) {
  const prices = items.map(([kind, ref]) => priceOf(kind, ref))
  const rows = items.map(([kind, ref]) => ({ kind, ref, owned: ownedOf(world, user, kind).includes(ref) }))
  return {
    id,
    name,
    price,
    currency: prices[0]!.currency,
    items: rows,
    sum: prices.reduce((sum, item) => sum + item.price, 0),
    left: rows.filter(({ owned }) => !owned).length,
  }
}

export const market = [
  route('POST /games/cosmetics', { kind: 'text', ref: 'text' }, ({ world, user, body: { kind, ref } }) => {
    const owned = ownedOf(world, user, kind)
    if (owned.includes(ref)) throw new Failure(409, 'owned')
    payPrice(user, priceOf(kind, ref))
    owned.push(ref)
    return { owned, ...balances(user) }
  }),

  route('GET /games/sets', ({ world, user }) => ({ data: SETS.map((set) => setCard(world, user, set)) })),
  route('POST /games/sets/:id', ({ world, user, params }) => {
    const set = SETS.find(({ id }) => id === params.id)
    if (!set) throw new Failure(404, 'not_found')
    const { price, currency, left } = setCard(world, user, set)
    if (!left) throw new Failure(409, 'owned')
    payPrice(user, { price, currency })
    const lists = set.items.map(([kind, ref]) => {
      const owned = ownedOf(world, user, kind)
      if (!owned.includes(ref)) owned.push(ref)
      return [kind, owned] as const
    })
    return { ...balances(user), owned: Object.fromEntries(lists) }
  }),
]
