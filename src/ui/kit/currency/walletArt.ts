/** The paths of the currencies' pictures. */
export const WALLET_ART = {
  coin: '/wallet/coin.svg',
  coins: '/wallet/coins.svg',
  diamond: '/wallet/diamond.svg',
  gems: '/wallet/gems.svg',
  gift: '/wallet/gift.svg',
} as const
export type WalletArtName = keyof typeof WALLET_ART
