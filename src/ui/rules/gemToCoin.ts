/** Coins that the wallet gives for one gem. There is no way back. */
export const GEM_TO_COIN = 10
