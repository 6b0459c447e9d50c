import { useNow } from '#/core/clock/useNow'
import { DAY, HOUR } from '#/lib/time'
import { useWalletStore } from '../walletStore'

const LIFE_MS = 10 * 365 * DAY

/** When the user's Gold membership ends. Null without one, and if it is for life, which servers may send as a date far away. */
export function useGoldEnd(): number | null {
  const until = useWalletStore(({ gold, goldUntil }) => (gold ? goldUntil : null))
  const now = useNow(HOUR, until)
  return until && until - now > LIFE_MS ? null : until
}
