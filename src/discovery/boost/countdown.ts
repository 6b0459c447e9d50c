import { useNow } from '#/core/clock/useNow'
import { useLocale, useNum, useT } from '#/core/i18n/hooks'
import { timerText } from '#/core/text/durations'
import { MINUTE, SECOND } from '#/lib/time'
import { useWalletStore } from '#/rewards/walletStore'
import { boostMinutesLeft, formatBoostBadge } from './boostTime'

/** From this time remaining on, seconds are shown. */
export const LAST_STRETCH = 10 * MINUTE

/** Milliseconds until `end`. Updates every minute, and near the end every second. */
export function useCountdownMs(end: number): number {
  const minute = useNow(MINUTE, end)
  const isLast = end - minute <= LAST_STRETCH
  const second = useNow(isLast && SECOND, end)
  return Math.max(0, end - (isLast ? second : minute))
}

/** "9:59", "45m", "1h 30m". */
export function useCountdownText(): (ms: number) => string {
  const t = useT()
  const num = useNum()
  const locale = useLocale()
  return (ms) => {
    if (ms <= LAST_STRETCH) return timerText(Math.ceil(ms / SECOND), locale)
    const minutes = Math.ceil(ms / MINUTE)
    const badge = formatBoostBadge(minutes, num, t)
    return minutes > 60 && minutes % 60 ? `${badge} ${formatBoostBadge(minutes % 60, num, t)}` : badge
  }
}

/** Minutes left of the user's boost, rounded up. */
export function useBoostMinutesLeft(): number {
  const end = useWalletStore((wallet) => wallet.boostUntil)
  return boostMinutesLeft(end, useNow(MINUTE, end))
}
