import { useLoad } from '#/core/net/reading/useLoad'
import type { GiftDef } from '#/core/rules/giftTiers'
import { useTick } from '#/lib/useTick'
import { loadUserGifts, useUserGiftsStore } from './giftCalls'
import { GIFT_SUGGESTIONS, giftById, giftsFor } from './gifts'

export interface GiftSuggestion {
  gift: GiftDef
  /** Whether the gift is on the person's wish list. */
  wish: boolean
}

const suggestionsOf = (ids: readonly string[], wish: boolean): GiftSuggestion[] =>
  ids.flatMap((id) => {
    const gift = giftById(id)
    return gift ? [{ gift, wish }] : []
  })

/** Suggests gifts for a person one after another, beginning with their wish list. Also returns how many gifts they have received. */
export function useGiftSuggestions(person: { id: number; gender?: string | null } | null | undefined): {
  now: GiftSuggestion | null
  received: number
} {
  const id = person?.id ?? 0
  const gifts = useUserGiftsStore(({ byUser }) => byUser[id])
  const tick = useTick()
  useLoad(id && (() => loadUserGifts(id)), [id])
  if (!id) return { now: null, received: 0 }

  const wishes = gifts?.wishes ?? []
  const others = giftsFor(GIFT_SUGGESTIONS, person?.gender).filter((gift) => !wishes.includes(gift))
  const all = [...suggestionsOf(wishes, true), ...suggestionsOf(others, false)]
  return { now: all[tick % all.length] ?? null, received: gifts?.total ?? 0 }
}
