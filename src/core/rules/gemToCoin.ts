/** The number of coins for one gem. Coins can't be exchanged back. */
export const GEM_TO_COIN = 10
