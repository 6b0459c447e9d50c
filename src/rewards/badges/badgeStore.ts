import { create } from 'zustand'
import { apiRequest, isRefusal } from '#/core/net/apiClient'
import { useHasSession } from '#/core/net/tokens'
import { countsHere, fromServer } from '#/core/net/withoutAccount'
import { kept } from '#/lib/keptStore'
import { fieldsOf, optionalList } from '#/lib/readFields'
import { anything, listed, mapped, number, shaped, text } from '#/lib/shapes'
import { badgeById, isBadgeEarned } from './badges'

/** What may be pinned on the profile at once. */
export const MOST_FEATURED = 3

/** What only this device sees and tells the server. It counts everything else itself. */
export const BADGE_SIGNAL_METRICS: readonly string[] = [
  'explore.open',
  'night',
  'gift.sent',
  'gift.got',
  'gift.kinds',
  'gift.people',
  'gift.tier5',
]

/** Pins that the server hasn't answered yet: no answer to anything else undoes them. */
let wanted: readonly string[] | null = null

interface BadgeState {
  /** How often each thing was done, by metric. */
  counts: Record<string, number>
  /** When each badge was earned. */
  earned: Record<string, unknown>
  /** Pinned on the profile, the oldest first. */
  featured: string[]
  /** Earned and not shown yet. */
  fresh: string[]
  /** Shown in this run: no answer of the server makes them fresh again. */
  dismissed: string[]
  /** Filled by the server in this run. */
  server: boolean
  bump: (metric: string, by?: number) => void
  setAt: (metric: string, value: number) => void
  /** The same, but for what would lower it: this phone may know only a part. */
  raise: (metric: string, value: number) => void
  /** Takes over what the server says. */
  hydrate: (data: unknown) => void
  forgetUnseen: (ids: readonly string[]) => void
  takeFresh: () => string | undefined
  /** Pins an earned badge, or takes it down. */
  feature: (id: string) => void
}

export const useBadgeStore = create<BadgeState>()(
  kept(
    (set, get) => {
      function count(metric: string, value: number): void {
        set(({ counts }) => ({ counts: { ...counts, [metric]: value } }))
        void sendBadgeSignal(metric, value)
      }
      return {
        counts: {},
        earned: {},
        featured: [],
        fresh: [],
        dismissed: [],
        server: false,
        bump: (metric, by = 1) => count(metric, (get().counts[metric] ?? 0) + by),
        setAt: (metric, value) => {
          if (get().counts[metric] !== value) count(metric, value)
        },
        raise: (metric, value) => {
          if (value > (get().counts[metric] ?? 0)) count(metric, value)
        },
        hydrate: (data) => {
          const reply = fieldsOf(data)
          const { earned: before, fresh, dismissed } = get()
          const earned = fieldsOf(reply.earned)
          const isNew = (id: string) => isBadgeEarned(earned, id) && !isBadgeEarned(before, id)
          const unseen = optionalList<string>(reply.unseen, 'string').filter((id) => badgeById(id) && !dismissed.includes(id))
          set({
            server: true,
            counts: fieldsOf(reply.counts) as Record<string, number>,
            earned,
            featured: [...(wanted ?? optionalList<string>(reply.featured, 'string').slice(0, MOST_FEATURED))],
            fresh: [...new Set([...fresh.filter(isNew), ...unseen])],
          })
        },
        forgetUnseen: (ids) =>
          set(({ fresh, dismissed }) => ({
            fresh: fresh.filter((id) => !ids.includes(id)),
            dismissed: [...new Set([...dismissed, ...ids])],
          })),
        takeFresh: () => {
          const [next] = get().fresh
          if (next) get().forgetUnseen([next])
          return next
        },
        feature: (id) => {
          const { earned, featured, server } = get()
          if (!badgeById(id) || !isBadgeEarned(earned, id)) return
          const next = featured.includes(id) ? featured.filter((other) => other !== id) : [...featured, id].slice(-MOST_FEATURED)
          set({ featured: next })
          if (server) void saveFeaturedBadges(next, featured)
        },
      }
    },
    {
      name: 'kv.badges',
      version: 2,
      keep: ({ counts, earned, featured, fresh }) => ({ counts, earned, featured, fresh }),
      read: shaped({ counts: mapped(number), earned: mapped(anything), featured: listed(text), fresh: listed(text) }),
    },
  ),
)

/** False: the server hasn't told yet what was earned, and nothing here says so either. */
export function useBadgesKnown(): boolean {
  const hasAccount = useHasSession()
  return useBadgeStore(({ server, earned }) => server || !hasAccount || Object.keys(earned).length > 0)
}

/** The server's answer may be lost: the next sync tells a count again that is higher here. */
export async function sendBadgeSignal(metric: string, value: number): Promise<void> {
  if (!BADGE_SIGNAL_METRICS.includes(metric)) return
  await fromServer(null, () => apiRequest('/me/badges/signal', { method: 'POST', json: { metric, value } }))
}

export async function readBadges(): Promise<void> {
  take(await apiRequest('/me/badges'))
}

/** An answer without badges isn't one that says there are none. */
function take(reply: unknown): void {
  const badges = fieldsOf(fieldsOf(reply).data)
  if (!badges.earned && !badges.counts) throw new Error('badges were asked for, and none came')
  useBadgeStore.getState().hydrate(badges)
}

/** A pin that the server refuses comes down again; one that it hasn't answered is read from it. */
export async function saveFeaturedBadges(ids: readonly string[], before?: string[]): Promise<void> {
  if (countsHere()) return
  wanted = ids
  /** False: a later tap has asked for something else, and its own answer is on the way. */
  const settle = () => {
    if (wanted !== ids) return false
    wanted = null
    return true
  }
  try {
    const reply = await apiRequest('/me/badges/featured', { method: 'PUT', json: { ids } })
    if (settle()) take(reply)
  } catch (error) {
    if (!settle()) return
    if (isRefusal(error)) {
      if (before) useBadgeStore.setState({ featured: before })
    } else await readBadges().catch(() => {})
  }
}
