import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { hasSession } from '#/core/session/tokens'
import { persisted } from '#/core/storage/persistedStore'
import { array, fields, nullable, number, object, oneOf, optional, string } from '#/lib/schema'
import { useBadgeStore } from '#/rewards/badges/badgeStore'
import { useWalletStore } from '#/rewards/walletStore'
import { giftById, giftKindCount, meltValue } from './gifts'

export type Occasion = 'birthday'

/** A sent or received gift. */
export interface GiftRecord {
  /** Unique within its list. */
  key: string
  gift: string
  /** The other person's id, or the source if it wasn't a person: `chest`. */
  who: string
  whoName?: string
  whoPhoto?: string | null
  whoFallback?: string | null
  /** Epoch milliseconds. */
  at: number
  note?: string
  occasion?: Occasion
}

export interface Receiver {
  name?: string
  photo?: string | null
  fallback?: string | null
}

interface GiftsState {
  /** The newest first. */
  got: GiftRecord[]
  sent: GiftRecord[]
  /** How many gifts the user has exchanged for coins. */
  melted: number
  wishes: string[]
  /** Adds a gift that the server has accepted. Returns null for an unknown gift. */
  send: (gift: string, who: string, note?: string, occasion?: Occasion, receiver?: Receiver) => GiftRecord | null
  /**
   * Adds a gift to the shelf on this device, with its coins unless `isPaid`. Gifts from a chest aren't `social` and don't count for badges.
   */
  receive: (gift: string, who: string, note?: string, options?: { social?: boolean; isPaid?: boolean }) => GiftRecord | null
  /** Exchanges a gift for coins, and returns how many. */
  melt: (key: string) => number
}

/** With an account, the phone stores this many gifts. */
export const MAX_KEPT = 24

let made = 0
export const newGiftKey = (): string => `${serverNow().toString(36)}-${(++made).toString(36)}`

const gift = object({
  key: string,
  gift: string,
  who: string,
  whoName: optional(string),
  whoPhoto: optional(nullable(string)),
  whoFallback: optional(nullable(string)),
  at: number,
  note: optional(string),
  occasion: optional(oneOf(['birthday'])),
})

export const useGiftsStore = create<GiftsState>()(
  persisted(
    (set, get) => ({
      got: [],
      sent: [],
      melted: 0,
      wishes: [],
      send: (gift, who, note, occasion, receiver = {}) => {
        const known = giftById(gift)
        if (!known) return null
        const { name: whoName, photo: whoPhoto = null, fallback: whoFallback = null } = receiver
        const record: GiftRecord = { key: newGiftKey(), gift, who, at: serverNow(), note, occasion, whoName, whoPhoto, whoFallback }
        const sent = [record, ...get().sent]
        set({ sent })
        const { bump, raise } = useBadgeStore.getState()
        bump('gift.sent')
        if (known.tier === 5) bump('gift.tier5')
        raise('gift.people', new Set(sent.map(({ who }) => who)).size)
        return record
      },
      receive: (gift, who, note, { social = true, isPaid = false } = {}) => {
        const known = giftById(gift)
        if (!known) return null
        const record: GiftRecord = { key: newGiftKey(), gift, who, at: serverNow(), note }
        const got = [record, ...get().got]
        set({ got })
        if (!isPaid) useWalletStore.getState().addCoins(meltValue(known))
        if (social) {
          useBadgeStore.getState().bump('gift.got')
          useBadgeStore.getState().raise('gift.kinds', giftKindCount(got))
        }
        return record
      },
      melt: (key) => {
        const known = giftById(get().got.find((record) => record.key === key)?.gift)
        if (!known) return 0
        const got = get().got.filter((record) => record.key !== key)
        const coins = meltValue(known)
        set(({ melted }) => ({ got, melted: melted + 1 }))
        useWalletStore.getState().addCoins(coins)
        return coins
      },
    }),
    {
      name: 'kv.gifts',
      scope: 'firstAccount',
      version: 1,
      // With an account, the server has the whole lists. Only what the next start shows first is stored.
      partialize: ({ got, sent, ...others }) => {
        const limit = hasSession() ? MAX_KEPT : undefined
        return { ...others, got: got.slice(0, limit), sent: sent.slice(0, limit) }
      },
      read: fields({ got: array(gift), sent: array(gift), wishes: array(string) }),
    },
  ),
)
