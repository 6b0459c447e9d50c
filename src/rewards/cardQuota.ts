import { getLever } from '#/core/access/bootstrapStore'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { MINUTE } from '#/lib/time'

/** The number of discovery cards in a new batch, until the server has sent its own quota. */
export const BATCH_CARDS = 10

/** The server's record of how many discovery cards the user may see, in its own format. */
export interface CardQuota {
  limit: number
  used: number
  extra: number
  remaining: number | null
  /** When the window ends, in epoch milliseconds. */
  resets_at: number
  window_minutes: number
  unlimited: boolean
}

const LEVERS = {
  'deck.video_cards': [10, 0],
  'deck.videos_per_window': [6, 0],
  'deck.pack_cards': [10, 1],
  'deck.pack_diamonds': [90, 1],
} as const
type DeckLever = keyof typeof LEVERS

export const getDeckLever = (key: DeckLever): number => getLever(key, LEVERS[key][0], LEVERS[key][1])

/** Returns a copy with this many more cards. A negative number takes back cards that the server refused. */
export const addDeckExtra = (quota: CardQuota, cards: number): CardQuota => ({
  ...quota,
  extra: Math.max(0, quota.extra + cards),
  remaining: quota.remaining === null ? null : Math.max(0, quota.remaining + cards),
})

/** Returns the quota of the current window. If its window hasn't ended, it is returned unchanged. */
export function rollQuota(quota: CardQuota, now: number): CardQuota {
  if (quota.unlimited || now < quota.resets_at) return quota
  const window = Math.max(1, quota.window_minutes) * MINUTE
  const windows = Math.floor((now - quota.resets_at) / window) + 1
  return { ...quota, used: 0, extra: 0, remaining: quota.limit, resets_at: quota.resets_at + windows * window }
}

const WINDOW_MINUTES = 30

export type ExtraCardsSource = 'video' | 'pack'

/** Reads the quota from a response or an error. */
export function quotaOf(response: unknown): CardQuota | null {
  const quota = fieldsOf(fieldsOf(response).quota)
  const [limit, resetsAt] = [numberOf(quota.limit), numberOf(quota.resets_at)]
  const unlimited = quota.unlimited === true
  // An unlimited quota may have no window.
  if (!unlimited && (limit === null || resetsAt === null)) return null
  return {
    limit: limit ?? 0,
    used: numberOf(quota.used) ?? 0,
    extra: numberOf(quota.extra) ?? 0,
    remaining: numberOf(quota.remaining),
    resets_at: resetsAt ?? 0,
    window_minutes: numberOf(quota.window_minutes) ?? WINDOW_MINUTES,
    unlimited,
  }
}
