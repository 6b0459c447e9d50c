import { getLever } from '#/account/bootstrapStore'
import { fieldsOf, numberOf } from '#/lib/readFields'

/** The server's record of the discovery cards that a person may draw, as it sends it. */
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

/** A copy with so many more cards; below zero takes back what the server refused. */
export const addDeckExtra = (quota: CardQuota, cards: number): CardQuota => ({
  ...quota,
  extra: Math.max(0, quota.extra + cards),
  remaining: quota.remaining === null ? null : Math.max(0, quota.remaining + cards),
})

/** The quota after all windows that have ended since; itself while its window runs. */
export function rollQuota(quota: CardQuota, now: number): CardQuota {
  if (quota.unlimited || now < quota.resets_at) return quota
  const window = Math.max(1, quota.window_minutes) * 60_000
  const windows = Math.floor((now - quota.resets_at) / window) + 1
  return { ...quota, used: 0, extra: 0, remaining: quota.limit, resets_at: quota.resets_at + windows * window }
}

export type ExtraCardsSource = 'video' | 'pack'

/** The quota that a reply or a refusal carries. */
export function quotaOf(reply: unknown): CardQuota | null {
  const quota = fieldsOf(fieldsOf(reply).quota)
  return numberOf(quota.limit) !== null && numberOf(quota.resets_at) !== null ? (quota as unknown as CardQuota) : null
}
