/*
 * Follows the friend's table that the football store keeps, and hands its match to
 * `useFriendMatch` unless the current page opens matches by itself. News comes from the match
 * event and from reading the room whenever the page is shown. Clearing the kept table also ends
 * its watcher, through the subscription in `watchFriendTables`.
 */
import { haptic } from '#/core/device/haptics'
import { serverNow } from '#/core/net/serverClock'
import { isGameOrFootballRoute } from '../../platform/gamePaths'
import type { GameMatch } from '../../platform/match/gameMatch'
import { fetchMatch } from '../../platform/match/matchCalls'
import { onMatchReady } from '../../platform/match/matchEvents'
import { fetchRoom } from '../../platform/rooms/roomCalls'
import { type FriendRoom, useFootballStore } from '../footballStore'
import { useFriendMatch } from './friendMatchStore'

/** Where the match opens by itself. Who practises hears nothing of it there. */
export const opensByItself = (path: string): boolean => isGameOrFootballRoute(path) && path !== '/football/practice'

const forget = () => useFootballStore.getState().setFriendRoom(null)

function offer(match: GameMatch): void {
  if (match.game !== 'football') return
  // Comes before the check of the path, so the table is also dropped where the page opens the
  // match.
  forget()
  if (opensByItself(location.pathname)) return
  haptic('match')
  useFriendMatch.setState({ match })
}

async function look({ id, until }: FriendRoom): Promise<void> {
  if (document.hidden) return
  if (serverNow() > until) return forget()
  const room = await fetchRoom(id)
  // If the match can't be fetched, the table stays and the next showing of the page tries again.
  const match = room?.state === 'started' && room.match_id !== null ? await fetchMatch(room.match_id).catch(() => null) : null
  // During the requests the event may have offered the match already, or another table may have
  // taken this one's place.
  if (useFootballStore.getState().friendRoom?.id !== id) return
  if (match) offer(match)
  else if (room?.state === 'closed') forget()
}

function watch(table: FriendRoom): () => void {
  const onShow = () => void look(table)
  onShow()
  document.addEventListener('visibilitychange', onShow)
  const end = onMatchReady((_, match) => match && offer(match))
  return () => {
    end()
    document.removeEventListener('visibilitychange', onShow)
  }
}

let installed = false

/** Sees when a friend comes to the table that waits for them, wherever the person goes meanwhile. */
export function watchFriendTables(): void {
  if (installed) return
  installed = true
  let end: (() => void) | undefined
  const follow = (table: FriendRoom | null) => {
    end?.()
    end = table ? watch(table) : undefined
  }
  // The subscription tells only of later changes, so a table that is already kept is followed
  // here.
  follow(useFootballStore.getState().friendRoom)
  useFootballStore.subscribe(({ friendRoom }, before) => {
    if (friendRoom?.id !== before.friendRoom?.id) follow(friendRoom)
  })
}
