import type { GiftDef } from '#/core/rules/giftTiers'

export interface GiftShelfRow {
  gift: GiftDef
  n: number
}

/** The gifts of the n-th sample person: up to five kinds, the most valuable first. They are always the same. */
export function sampleGiftShelf(n: number, gifts: readonly GiftDef[]): GiftShelfRow[] {
  const pseudoRandom = (k: number) => (n * 31 + k * 17) % 97
  const draws = pseudoRandom(0) % 5
  if (!draws || !gifts.length) return []
  const shelf = new Map<GiftDef, number>()
  for (let draw = 0; draw <= draws; draw++) {
    const gift = gifts[(n * 7 + draw * 23) % gifts.length]!
    if (!shelf.has(gift)) shelf.set(gift, 1 + (pseudoRandom(draw + 1) % (gift.tier >= 4 ? 2 : 6)))
  }
  return [...shelf].map(([gift, n]) => ({ gift, n })).sort((a, b) => b.gift.tier - a.gift.tier || b.n - a.n)
}
