/** Rendered pictures of objects that the user can earn, get or open. */
export const TOY_ART = {
  coins: '/toys/coins.webp',
  gems: '/toys/gems.webp',
  crown: '/toys/crown.webp',
  trophy: '/toys/trophy.webp',
  promote: '/toys/megaphone.webp',
} as const

export type ChestTier = 'wood' | 'silver' | 'gold' | 'season' | 'violet' | 'legendary'

const chest = (name: string) => ({ closed: `/toys/chest-${name}.webp`, open: `/toys/chest-${name}-open.webp` })

/** Closed and open chests. */
export const CHEST_ART: Record<ChestTier, { closed: string; open: string }> = {
  wood: chest('wood'),
  silver: chest('silver'),
  gold: chest('gold'),
  season: chest('season'),
  violet: chest('legend'),
  legendary: chest('legend'),
}
