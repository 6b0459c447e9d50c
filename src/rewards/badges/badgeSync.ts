import { serverNow } from '#/core/net/serverClock'
import { sharedRead } from '#/core/net/sharedRead'
import { BADGE_SIGNAL_METRICS, readBadges, sendBadgeSignal, sightings, useBadgeStore } from './badgeStore'

/** Syncs counts and badges with the server. Resolves to false if there was no response. Calls during a sync share its result. */
export const syncBadges = sharedRead(() => sync().catch(() => false))

async function sync(): Promise<boolean> {
  const { counts: own } = useBadgeStore.getState()
  await readBadges()
  const hour = new Date(serverNow()).getHours()
  if (hour >= 2 && hour < 5) useBadgeStore.getState().setAt('night', 1)
  // Reports what was counted offline.
  const { counts } = useBadgeStore.getState()
  const ahead = BADGE_SIGNAL_METRICS.filter((metric) => (own[metric] ?? 0) > (counts[metric] ?? 0))
  if (ahead.length) {
    await Promise.all(ahead.map((metric) => sendBadgeSignal(metric, own[metric]!)))
    await readBadges()
  }
  return true
}

/** Marks badges as seen, so that they aren't announced again. */
export async function markBadgesSeen(ids: readonly string[]): Promise<void> {
  if (!ids.length) return
  useBadgeStore.getState().forgetUnseen(ids)
  await sightings.tell({ ids })
}
