import { perUserMemory } from '#/core/storage/persistedStore'
import { SECOND } from '#/lib/time'
import { useBadgeStore } from './badges/badgeStore'
import { syncBadges } from './badges/badgeSync'
import { BADGES, isBadgeEarned } from './badges/badges'
import { syncMissions } from './missions/missionsApi'
import { useMissionsStore } from './missions/missionsStore'

const REST_MS = SECOND

const memory = perUserMemory(() => ({
  /** How often each action was done since the server last sent the progress. */
  since: new Map<string, number>(),
  /** How many actions are needed before the next reload. Doubles each time, because the server doesn't count every action. */
  rest: new Map<string, number>(),
}))
let timer: ReturnType<typeof setTimeout> | undefined

function isMissionDue(id: string, more: number): boolean {
  const { server, progress } = useMissionsStore.getState()
  const target = [...(server?.today ?? []), ...(server?.once ?? [])].find((mission) => mission.id === id)?.target
  const reached = progress[id] ?? 0
  return target !== undefined && reached < target && reached + more >= target
}

function isBadgeDue(metric: string, more: number): boolean {
  const { counts, earned } = useBadgeStore.getState()
  return BADGES.some((badge) => badge.metric === metric && !isBadgeEarned(earned, badge.id) && (counts[metric] ?? 0) + more >= badge.target)
}

/** Reloads the missions or badges when an action may have completed one, so that it shows at once. */
export function refreshAchievements(names: readonly string[]): void {
  const { since: done, rest } = memory()
  for (const name of names) done.set(name, (done.get(name) ?? 0) + 1)
  clearTimeout(timer)
  // Several actions in a row cause one check.
  timer = setTimeout(() => {
    const all = [...done]
    // One request reports several views, and a purchase costs more than one gem.
    const countAtMost = (name: string, times: number) => (name === 'explore.browse' || name === 'gems.spent' ? times * 20 : times)
    const readIfDue = (isDue: typeof isBadgeDue, sync: () => unknown) => {
      const due = all.filter(([name, times]) => times >= (rest.get(name) ?? 1) && isDue(name, countAtMost(name, times)))
      if (!due.length) return
      for (const [name] of due) {
        done.delete(name)
        // Views are reported late, when the user may already be looking at the missions.
        if (name !== 'explore.browse') rest.set(name, 2 * (rest.get(name) ?? 1))
      }
      void sync()
    }
    readIfDue(isMissionDue, syncMissions)
    readIfDue(isBadgeDue, syncBadges)
  }, REST_MS)
}
