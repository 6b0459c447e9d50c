import { create } from 'zustand'
import { isMe } from '#/account/ownIdentity'
import { resetPerUser } from '#/core/storage/persistedStore'
import type { Fields } from '#/lib/readFields'
import { isBlockedOrMuted, useBlocksStore } from '#/people/blocksStore'
import type { ApiUser, Person } from '#/people/person'
import type { CatalogueRow } from '../gameCatalogue'
import type { NearbyScope } from '../nearbyPlayers'
import type { ActiveMatch, GameRoom } from '../tables'
import type { RoomWire } from './rooms'

/** An invitation to a game that the user has received. */
export interface GameInvite {
  id: number
  game: string
  from?: ApiUser | null
}

/** A finished game in the server's history. */
export interface GameHistoryRow {
  id: string
  game: string
  at: number
  outcome: 'win' | 'lose' | 'draw'
  /** For games with more than two players. */
  place?: number
  seats?: number
  mine?: number
  theirs?: number
  opponent: string
  /** The opponent's id, for a game from the server. */
  who?: number
  photo: string
  fallback: string
  coins: number
  xp: number
}

interface HubData {
  /** Whether a request about games has succeeded in this run. */
  online: boolean
  /** Whether the last refresh has failed. */
  failed: boolean
  /** The user's record as a player, in the server's format. */
  me: Fields | null
  active: ActiveMatch[] | null
  /** The tables that are shown. */
  rooms: GameRoom[] | null
  /** All known tables by id, including private and closed ones. */
  roomsWire: Record<string, RoomWire>
  invites: GameInvite[]
  /** How many people are playing each game now. */
  catalogue: Record<string, number> | null
  catalogueRows: CatalogueRow[] | null
  nearby: Person[] | null
  /** Whether the last request for them has failed. */
  nearbyLost: boolean
  nearbyScope: NearbyScope
  history: GameHistoryRow[] | null
}

interface HubState extends HubData {
  set: (change: Partial<HubData>) => void
}

/**
 * Removes the tables, invitations and players of blocked users, and muted users from those nearby. Running matches stay, and so do tables at
 * which the user sits.
 */
function withoutBlocked(data: Partial<HubData>): Partial<HubData> {
  const { ids, muted } = useBlocksStore.getState()
  const isBlocked = (user: { id: number } | null | undefined) => !!user && ids.includes(user.id)
  if (!ids.length && !muted.length) return data
  const canSeePlayers = (players: readonly { id: number }[]) => !players.some(isBlocked) || players.some(({ id }) => isMe(id))
  const { rooms, roomsWire, invites, nearby } = data
  return {
    ...data,
    ...(rooms && { rooms: rooms.filter(({ players }) => canSeePlayers(players)) }),
    ...(roomsWire && {
      roomsWire: Object.fromEntries(Object.entries(roomsWire).filter(([, { players }]) => canSeePlayers(players.map(({ user }) => user)))),
    }),
    ...(invites && { invites: invites.filter(({ from }) => !isBlocked(from)) }),
    ...(nearby && { nearby: nearby.filter(({ id }) => !isBlockedOrMuted(ids, muted, id)) }),
  }
}

/** The data of the games hub, without blocked users. Loaded from the server in each run. */
export const useGamesHub = create<HubState>()((set) => ({
  online: false,
  failed: false,
  me: null,
  active: null,
  rooms: null,
  roomsWire: {},
  invites: [],
  catalogue: null,
  catalogueRows: null,
  nearby: null,
  nearbyLost: false,
  nearbyScope: 'near',
  history: null,
  set: (change) => set(withoutBlocked(change)),
}))
resetPerUser(useGamesHub)
useBlocksStore.subscribe(({ ids, muted }, before) => {
  if (ids !== before.ids || muted !== before.muted) useGamesHub.setState(withoutBlocked(useGamesHub.getState()))
})

export const gamesState = () => useGamesHub.getState()
