import { onRequestSucceeded } from '#/core/net/apiClient'
import { perUserMemory } from '#/core/storage/persistedStore'
import { useHistoryStore } from '#/games/platform/historyStore'
import { SECOND } from '#/lib/time'
import { onNotification } from '#/notifications/onNotification'
import { isMe } from '#/people/ownIdentity'
import { useBadgeStore } from './badges/badgeStore'
import { syncBadges } from './badges/badgeSync'
import { BADGES, isBadgeEarned } from './badges/badges'
import { syncMissions } from './missions/missionsApi'
import { useMissionsStore } from './missions/missionsStore'

/** The missions (by id) and badges (by metric) that each request may count for. */
const COUNTS: Record<string, readonly string[]> = {
  'POST /users/:id/like': ['swipe.10', 'like.sent'],
  'POST /users/:id/pass': ['swipe.10'],
  'GET /users/:id/posts': ['profile.open'],
  'GET /users/:id/gifts': ['profile.open'],
  'POST /posts/views': ['explore.browse'],
  'POST /posts': ['post.create'],
  'POST /games/cosmetics': ['board.buy', 'gems.spent'],
  'POST /conversations/:id/messages': ['reply.thread', 'chat.start', 'msg.sent', 'reply.fast'],
  'POST /users/:id/gift': ['gift.sent', 'gift.people', 'gift.tier5', 'gems.spent'],
  'POST /me/photos': ['profile.complete', 'photo', 'profile.full'],
  'PATCH /me/profile': ['profile.complete', 'profile.done', 'profile.full'],
  'PATCH /me/username': ['username'],
  'PUT /me/place': ['profile.complete', 'profile.full', 'location'],
  'POST /cups/:id/enter': ['tournament'],
  'POST /auth/device': ['notif.enable'],
}

/** By the prefix of a game's id. */
const GAME_COUNTS: [game: string, counts: readonly string[]][] = [
  ['monch', ['ludo.finish', 'ludo.win', 'ludo.comeback', 'dice.six']],
  ['quiz', ['quiz.play', 'quiz.win', 'quiz.perfect', 'quiz.streak']],
]

/** The user's own posts are requested at each start, which doesn't count as opening a profile. */
const isOwn = (place: string) => isMe(Number(/^\/users\/(-?\d+)\//.exec(place)?.[1]))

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
    const most = (name: string, times: number) => (name === 'explore.browse' || name === 'gems.spent' ? times * 20 : times)
    const read = (isDue: typeof isBadgeDue, sync: () => unknown) => {
      const due = all.filter(([name, times]) => times >= (rest.get(name) ?? 1) && isDue(name, most(name, times)))
      if (!due.length) return
      for (const [name] of due) {
        done.delete(name)
        rest.set(name, 2 * (rest.get(name) ?? 1))
      }
      void sync()
    }
    read(isMissionDue, syncMissions)
    read(isBadgeDue, syncBadges)
  }, REST_MS)
}

const stops: (() => void)[] = []

/** Watches all of the user's actions in the app that may count for missions or badges. */
export function watchActions(): void {
  for (const stop of stops.splice(0)) stop()
  stops.push(
    onRequestSucceeded((method, path) => {
      const [place = ''] = path.split('?')
      const counts = COUNTS[`${method} ${place.replace(/\/-?\d+(?=\/|$)/g, '/:id')}`]
      if (counts && !isOwn(place)) refreshAchievements(counts)
    }),
    onNotification('match.new', () => refreshAchievements(['match'])),
    useHistoryStore.subscribe(({ entries: [newest] }, { entries: [before] }) => {
      const counts = newest && newest !== before && GAME_COUNTS.find(([game]) => newest.game.startsWith(game))?.[1]
      if (counts) refreshAchievements(counts)
    }),
  )
}
