import { serverNow } from '#/core/clock/serverClock'
import { dedupe } from '#/core/net/request/dedupe'
import { orElse } from '#/lib/rethrowBug'
import { BADGE_SIGNAL_METRICS, fetchBadges, sendBadgeSignal, sightings, useBadgeStore } from './badgeStore'

/** Syncs counts and badges with the server. Resolves to false if there was no response. Calls during a sync share its result. */
export const syncBadges = dedupe(() => syncOnce().catch(orElse(false)))

async function syncOnce(): Promise<boolean> {
  const { counts: localCounts } = useBadgeStore.getState()
  await fetchBadges()
  const hour = new Date(serverNow()).getHours()
  if (hour >= 2 && hour < 5) useBadgeStore.getState().setAt('night', 1)
  // Reports what was counted offline.
  const { counts } = useBadgeStore.getState()
  const ahead = BADGE_SIGNAL_METRICS.filter((metric) => (localCounts[metric] ?? 0) > (counts[metric] ?? 0))
  if (ahead.length) {
    await Promise.all(ahead.map((metric) => sendBadgeSignal(metric, localCounts[metric]!)))
    await fetchBadges()
  }
  return true
}

/** Marks badges as seen, so that they aren't announced again. */
export async function markBadgesSeen(ids: readonly string[]): Promise<void> {
  if (!ids.length) return
  useBadgeStore.getState().forgetUnseen(ids)
  await sightings.enqueue({ ids })
}
