import { useShallow } from 'zustand/react/shallow'
import { type gamesState, useGamesHub } from '#/games/platform/hub/hubStore'
import { useIsBlocked } from '#/people/blocked'
import { type NotificationItem, notifActor } from './notificationItem'

type Hub = ReturnType<typeof gamesState>

function isOffered(item: NotificationItem, { online, failed, active, invites, roomsWire }: Hub): boolean {
  // Until the server has sent the user's games, the offer counts as valid.
  if (!online || failed || !active) return true
  const { type, params } = item
  const match = active.find(({ id }) => id === String(params.matchId))
  switch (type) {
    case 'game.invite':
      return invites.some(({ id }) => String(id) === String(params.inviteId))
    case 'game.accepted':
      if (params.matchId) return match !== undefined
      return roomsWire[String(params.roomId)]?.state === 'open' || active.some(({ opponent }) => opponent.id === notifActor(item)?.id)
    case 'game.ready':
      return match !== undefined
    case 'turn.yours':
    case 'turn.expiring':
      return match !== undefined && match.myTurn !== false
    default:
      return true
  }
}

/** The list without blocked people's items about finished matches. A running match continues after a block, so its items stay. */
export function useWithoutFinishedMatches(feed: readonly NotificationItem[]): readonly NotificationItem[] {
  const isBlocked = useIsBlocked()
  return useGamesHub(useShallow((hub) => feed.filter((item) => !isBlocked(notifActor(item)?.id) || isOffered(item, hub))))
}

/** Whether the offer in a notification about a game is still valid. */
export const useStillOffered = (item: NotificationItem): boolean => useGamesHub((hub) => isOffered(item, hub))
