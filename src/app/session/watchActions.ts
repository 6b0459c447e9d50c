/*
 * Turns successful requests, notifications of a new match and newly recorded games into calls of
 * refreshAchievements, with the missions and badges that they may count for. Requests are looked
 * up by method and path, and games by the start of their id. What matches no entry is ignored.
 */
import { onRequestSucceeded } from '#/core/net/request/apiClient'
import { useHistoryStore } from '#/games/platform/historyStore'
import { onNotification } from '#/notifications/onNotification'
import { refreshAchievements } from '#/rewards/refreshAchievements'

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

const stops: (() => void)[] = []

/** Watches all of the user's actions in the app that may count for missions or badges. */
export function watchActions(): void {
  // Ends the watchers of an earlier call, so that no action is counted twice. `splice(0)` also
  // empties the list for the new ones.
  for (const stop of stops.splice(0)) stop()
  stops.push(
    onRequestSucceeded((method, path) => {
      const [address = ''] = path.split('?')
      // '/users/42/like?a=1' loses its query and becomes '/users/:id/like'. Only the first number
      // is replaced, so a key in COUNTS can hold one `:id` at most.
      const counts = COUNTS[`${method} ${address.replace(/\d+/, ':id')}`]
      if (counts) refreshAchievements(counts)
    }),
    onNotification('match.new', () => refreshAchievements(['match'])),
    useHistoryStore.subscribe(({ entries: [newest] }, { entries: [before] }) => {
      // The store also reports changes that leave the first entry as it was, and these don't
      // count. An empty history has no newest entry and counts for nothing. A game 'monch2'
      // matches the prefix 'monch'.
      const counts = newest && newest !== before && GAME_COUNTS.find(([game]) => newest.game.startsWith(game))?.[1]
      if (counts) refreshAchievements(counts)
    }),
  )
}
