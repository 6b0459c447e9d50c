import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { persisted } from '#/core/storage/persistedStore'
import { DAY } from '#/lib/time'
import { adDayKey } from './adDismissal'

/** After the user has declined twice in a row, the offer to remove ads pauses for this time. */
const AD_REST_QUIET_MS = 14 * DAY

interface AdGap {
  /** The local date to which `today` refers. */
  day: string
  today: number
  /** When the last ad was shown, in epoch milliseconds. */
  lastAt: number
  seen: number
  restDeclines: number
  restQuietUntil: number
}

interface AdGapState extends AdGap {
  /** Counts one more ad. */
  mark: () => void
  restDeclined: () => void
  restTaken: () => void
}

/** How many video ads were shown without the user's request. Persisted, so that a restart doesn't lead to more of them. */
export const useAdGapStore = create<AdGapState>()(
  persisted(
    (set) => ({
      day: adDayKey(),
      today: 0,
      lastAt: 0,
      seen: 0,
      restDeclines: 0,
      restQuietUntil: 0,
      mark: () =>
        set(({ day, today, seen }) => {
          const now = adDayKey()
          return { day: now, today: day === now ? today + 1 : 1, lastAt: serverNow(), seen: seen + 1 }
        }),
      restDeclined: () =>
        set(({ restDeclines }) =>
          restDeclines ? { restDeclines: 0, restQuietUntil: serverNow() + AD_REST_QUIET_MS } : { restDeclines: 1 },
        ),
      restTaken: () => set({ restDeclines: 0 }),
    }),
    { name: 'kv.ad.gaps', scope: 'user', version: 1 },
  ),
)

/** Whether another ad may be shown. Without a daily cap there is no limit; without a cooldown, no ad is shown. */
export function adGapOpen(
  { day, today, lastAt }: Pick<AdGap, 'day' | 'today' | 'lastAt'>,
  dailyCap: number | null,
  cooldownSec: number | null,
  now = serverNow(),
): boolean {
  const count = day === adDayKey(now) ? today : 0
  if (dailyCap !== null && count >= dailyCap) return false
  return cooldownSec !== null && now - lastAt >= cooldownSec * 1000
}
