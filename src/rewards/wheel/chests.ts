import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { fieldsOf, numberOf, textOf } from '#/lib/readFields'
import { useGiftsStore } from '../gifts/giftsStore'
import { useWalletStore } from '../walletStore'
import { useCouponStore } from './coupons'
import { pickGiftOfTier } from './pickGiftOfTier'
import {
  CHEST_IDS,
  type ChestId,
  type ChestPrize,
  chestOf,
  couponTierOf,
  isGiftPrize,
  localTables,
  parseChestPrize,
  rollChestPrize,
  scaleChestPrize,
} from './wheelTables'

/** After this many chests without a gift, the next one contains a gift. */
const MAX_DRY = 6

/** The contents of an opened chest. */
export interface ChestOpening {
  id: ChestId
  /** The part that is always paid. */
  floor: { coins: number; gems: number }
  prize: ChestPrize
  giftId?: string
  /** The gift was guaranteed after too many chests without one. */
  pitied: boolean
}

interface ChestState {
  /** How many chests were opened since the last gift. */
  dry: number
  opened: number
  /** The last opened chest, until it has been shown. */
  last: ChestOpening | null
  clearLast: () => void
}

export const useChestStore = create<ChestState>()(
  persisted((set) => ({ dry: 0, opened: 0, last: null as ChestOpening | null, clearLast: () => set({ last: null }) }), {
    name: 'kv.chests',
    scope: 'user',
    version: 1,
    partialize: ({ dry, opened }) => ({ dry, opened }),
    read: () => ({}),
  }),
)

function recordOpening(opening: ChestOpening): ChestOpening {
  useChestStore.setState(({ dry, opened }) => ({ opened: opened + 1, dry: isGiftPrize(opening.prize) ? 0 : dry + 1, last: opening }))
  return opening
}
const storeOnShelf = (gift: string | undefined, isPaid = false) =>
  gift && useGiftsStore.getState().receive(gift, 'chest', undefined, { social: false, isPaid })

/** Draws and pays a chest on this device. Returns null for an unknown chest. */
export function openLocalChest(id: string | undefined, factor = 1): ChestOpening | null {
  const chest = chestOf(id)
  if (!chest) return null
  const pitied = useChestStore.getState().dry >= MAX_DRY
  const drawn = rollChestPrize(chest.id, { forceItem: pitied }, localTables())
  const { addCoins, addDiamonds, extendGold } = useWalletStore.getState()
  const floor = { coins: chest.floor.coins * factor, gems: chest.floor.gems * factor }
  if (floor.coins > 0) addCoins(floor.coins)
  if (floor.gems > 0) addDiamonds(floor.gems)

  const prize = scaleChestPrize(drawn, factor) ?? drawn
  const giftId = isGiftPrize(prize) ? pickGiftOfTier(prize.tier) : undefined
  storeOnShelf(giftId)
  if (prize.kind === 'coin') addCoins(prize.amount)
  if (prize.kind === 'gem') addDiamonds(prize.amount)
  if (prize.kind === 'goldDays') extendGold(prize.amount)
  return recordOpening({ id: chest.id, floor, prize, ...(giftId && { giftId }), pitied })
}

/** Converts an opened chest from the server; null if there is none. */
export function toChestOpening(value: unknown): ChestOpening | null {
  const { id, floor, prize, giftId, pitied } = fieldsOf(value)
  const known = CHEST_IDS.find((chestId) => chestId === id)
  if (!known) return null
  const { coins, gems } = fieldsOf(floor)
  return {
    id: known,
    floor: { coins: numberOf(coins) ?? 0, gems: numberOf(gems) ?? 0 },
    prize: parseChestPrize(prize),
    ...(textOf(giftId) && { giftId: giftId as string }),
    pitied: pitied === true,
  }
}

/**
 * Records a chest that the server has opened. Its response also contains the balances. A coupon's dates come with the next list of coupons.
 */
export function recordChestOpening(opening: ChestOpening): ChestOpening {
  storeOnShelf(opening.giftId, true)
  const { prize } = opening
  // Some servers send only the discount instead of the whole code.
  if (prize.kind === 'promo' && couponTierOf(prize.ref)?.code !== prize.ref) useCouponStore.getState().find(prize.ref)
  return recordOpening({ ...opening })
}
