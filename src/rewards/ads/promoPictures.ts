export const PROMO_ART = {
  gold: '/toys/crown.webp',
  ludo: '/game/art/monch.webp',
  radar: '/toys/radar.webp',
  fendra: '/toys/website.webp',
  spark: '/toys/giftbox.webp',
} as const
export type PromoArtName = keyof typeof PROMO_ART
