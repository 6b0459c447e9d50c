import { create } from 'zustand'
import { apiRequest, hasFields } from '#/core/net/request/apiClient'
import { requestTimeOf } from '#/core/net/request/responseAge'
import { syncedValues } from '#/core/net/writing/syncedValues'
import { queuedWrite } from '#/core/net/writing/writeQueue'
import { useHasSession } from '#/core/session/tokens'
import { persisted } from '#/core/storage/persistedStore'
import { type Fields, fieldsOf, isMap, mapOf, numberOf, optionalList } from '#/lib/readFields'
import { array, fields, number, record, string, unknown } from '#/lib/schema'
import { badgeById, isBadgeEarned } from './badges'

/** How many badges can be pinned to the profile. */
export const MAX_FEATURED = 3

/** Metrics that only this device can count, so it reports them to the server. The server counts all others. */
export const BADGE_SIGNAL_METRICS: readonly string[] = [
  'explore.open',
  'night',
  'gift.sent',
  'gift.got',
  'gift.kinds',
  'gift.people',
  'gift.tier5',
]

/** Reports which badges the user has seen, so that they aren't announced again. */
export const sightings = queuedWrite<{ ids: readonly string[] }>('badge.seen', {
  changes: [],
  dedupeKey: ({ ids }) => ids.join(),
  call: (json) => ({ path: '/me/badges/seen', json }),
  onRefused: null,
})

interface BadgeState {
  /** How often the user has done each thing, by metric. */
  counts: Record<string, number>
  /** When each badge was earned. */
  earned: Record<string, unknown>
  /** Badges pinned to the profile, the oldest first. */
  featured: string[]
  /** Earned, but not announced yet. */
  fresh: string[]
  /** Announced since the app started. A response of the server doesn't make them fresh again. */
  dismissed: string[]
  /** Whether the server has sent the badges since the app started. */
  isLoaded: boolean
  bump: (metric: string, by?: number) => void
  setAt: (metric: string, value: number) => void
  /** Like `setAt`, but never lowers the count, because this phone may know only a part of it. */
  raise: (metric: string, value: number) => void
  /** Applies the server's data, except for the user's changes that it may lack. */
  hydrate: (data: unknown, requestedAt: number) => void
  forgetUnseen: (ids: readonly string[]) => void
  takeFresh: () => string | undefined
  /** Pins or unpins an earned badge. */
  feature: (id: string) => void
}

export const useBadgeStore = create<BadgeState>()(
  persisted(
    (set, get) => {
      function setCount(metric: string, value: number): void {
        set(({ counts }) => ({ counts: { ...counts, [metric]: value } }))
        void sendBadgeSignal(metric, value)
      }
      return {
        counts: {},
        earned: {},
        featured: [],
        fresh: [],
        dismissed: [],
        isLoaded: false,
        bump: (metric, times = 1) => setCount(metric, (get().counts[metric] ?? 0) + times),
        setAt: (metric, value) => {
          if (get().counts[metric] !== value) setCount(metric, value)
        },
        raise: (metric, value) => {
          if (value > (get().counts[metric] ?? 0)) setCount(metric, value)
        },
        hydrate: (data, requestedAt) => {
          const response = fieldsOf(data)
          // The server may leave out metrics that only challenge paths need.
          const leftOut = Object.fromEntries(Object.entries(get().counts).filter(([metric]) => !BADGE_SIGNAL_METRICS.includes(metric)))
          const { earned: before, fresh, dismissed } = get()
          const earned = fieldsOf(response.earned)
          const isNew = (id: string) => isBadgeEarned(earned, id) && !isBadgeEarned(before, id)
          const seen = [...dismissed, ...sightings.pending().flatMap(({ data }) => data.ids)]
          const unseen = optionalList<string>(response.unseen, 'string').filter((id) => badgeById(id) && !seen.includes(id))
          set({
            isLoaded: true,
            counts: { ...leftOut, ...mapOf(response.counts, numberOf) },
            earned,
            fresh: [...new Set([...fresh.filter(isNew), ...unseen])],
          })
          if (response.featured !== null)
            pins.applyServerValues({ ids: optionalList<string>(response.featured, 'string').slice(0, MAX_FEATURED) }, requestedAt)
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
          const { earned, featured } = get()
          if (!badgeById(id) || !isBadgeEarned(earned, id)) return
          const next = featured.includes(id) ? featured.filter((other) => other !== id) : [...featured, id].slice(-MAX_FEATURED)
          void saveFeaturedBadges(next)
        },
      }
    },
    {
      name: 'kv.badges',
      scope: 'user',
      version: 2,
      partialize: ({ counts, earned, featured, fresh }) => ({ counts, earned, featured, fresh }),
      read: fields({ counts: record(number), earned: record(unknown), featured: array(string), fresh: array(string) }),
    },
  ),
)

/** The pinned badges are saved as a whole list. */
const pins = syncedValues<{ ids: string[] }>('badges', {
  stores: [useBadgeStore],
  read: () => ({ ids: useBadgeStore.getState().featured }),
  show: ({ ids }) => useBadgeStore.setState({ featured: ids }),
  call: (json) => ({ method: 'PUT', path: '/me/badges/featured', json }),
  refetch: fetchBadges,
})

/** Pins these badges, and sends them as soon as possible. */
export async function saveFeaturedBadges(ids: string[]): Promise<void> {
  useBadgeStore.setState({ featured: ids })
  await pins.send()
}

/** Returns false if the server hasn't sent the earned badges yet and none are stored here. */
export function useBadgesLoaded(): boolean {
  const hasAccount = useHasSession()
  return useBadgeStore(({ isLoaded, earned }) => isLoaded || !hasAccount || Object.keys(earned).length > 0)
}

/** The request may get lost. The next sync repeats counts that are higher here than on the server. */
export async function sendBadgeSignal(metric: string, value: number): Promise<void> {
  if (!BADGE_SIGNAL_METRICS.includes(metric)) return
  await apiRequest('/me/badges/signal', { method: 'POST', json: { metric, value }, fireAndForget: true }).catch(() => {})
}

export async function fetchBadges(): Promise<void> {
  const response = await apiRequest('/me/badges', { reads: [] })
  const badges = parseBadges(response)
  if (!badges) throw new Error('api: no badges in the response')
  useBadgeStore.getState().hydrate(badges, requestTimeOf(response))
}

/** A response without badge data doesn't mean that the user has lost their badges. */
function parseBadges(response: unknown): Fields | null {
  const badges = fieldsOf(response).data
  const hasNone = !Object.keys(useBadgeStore.getState().earned).length
  return isMap(badges) && (hasNone || hasFields(badges)) ? badges : null
}
