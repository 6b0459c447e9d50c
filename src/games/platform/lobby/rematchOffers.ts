import { SECOND } from '#/lib/time'
import { isBlocked } from '#/people/blocked'
import type { Person } from '#/people/person'
import type { AnyGameId } from '../games'
import { gamesState, useGamesHub } from '../hub/hubStore'
import { openTablesOfMine, type RoomWire } from '../hub/rooms'
import { onTableCall } from '../match/matchEvents'
import { findRoomByCode } from '../rooms/roomCalls'

/** Interval between calls. They are repeated, because the others may reach the end of the match later. */
export const CALL_MS = 3 * SECOND
/** A call that isn't repeated within this time no longer counts. */
const CALL_FADES_MS = 3 * CALL_MS

/** A seat at another player's table, or the id of their invitation. */
export type RematchOffer = { table: RoomWire; invite?: undefined } | { table?: undefined; invite: number }

/** Whether `table` takes precedence. The older one does, but a public table replaces a private one. */
const hasPrecedence = (table: RoomWire, other: RoomWire) => (table.private === other.private ? table.id < other.id : !table.private)

/** How the others ask for a rematch after a match: they call to their table through that match, or send an invitation. */
export function createRematchOffers(game: AnyGameId, match: number | null, others: readonly Person[]) {
  /** The table of the last call from another player. */
  let calledTable: RoomWire | null = null
  /** The time of the last call to each table, by its code. The user's other phone may call, too. */
  const calledAt = new Map<string, number>()
  /** Invitations from before the end of the match, which aren't about a rematch, and those that the user has answered. */
  const oldInvites = new Set(gamesState().invites.map(({ id }) => id))

  const playerOf = (id: number | undefined) => others.find((player) => player.id === id)
  const isCalled = ({ code }: RoomWire) => performance.now() - (calledAt.get(code) ?? Number.NEGATIVE_INFINITY) < CALL_FADES_MS

  async function handleTableCall(code: string): Promise<void> {
    if ([calledTable, ...openTablesOfMine()].some((table) => table?.code === code)) return
    const found = await findRoomByCode(code)
    if (found.ok && found.can === 'sit' && found.room.game === game && playerOf(found.room.host_id)) calledTable = found.room
  }

  return {
    /** Null if the others come to the user's own table, because it takes precedence. The user's other phone may have opened it. */
    find(ownTable: RoomWire | null): (RematchOffer & { from: Person }) | null {
      // The user may have blocked the player since.
      const table = isBlocked(calledTable?.host_id) ? null : calledTable
      const ownTables = [...(ownTable ? [ownTable] : []), ...openTablesOfMine().filter(isCalled)]
      if (table && isCalled(table) && ownTables.every((own) => hasPrecedence(table, own))) return { table, from: playerOf(table.host_id)! }
      const invite = gamesState().invites.find(
        ({ id, game: invitedTo, from }) => invitedTo === game && playerOf(from?.id) && !oldInvites.has(id),
      )
      return invite ? { invite: invite.id, from: playerOf(invite.from?.id)! } : null
    },
    /** The user has answered it. A table counts again when another call comes from there. */
    forget({ invite }: RematchOffer): void {
      if (invite === undefined) calledTable = null
      else oldInvites.add(invite)
    },
    /** Calls `onChange` when there may be another offer, until the returned function is called. */
    watch(onChange: () => void): () => void {
      const cleanups = [
        onTableCall((id, userId, code) => {
          if (id !== match) return
          calledAt.set(code, performance.now())
          if (playerOf(userId)) void handleTableCall(code).then(onChange)
        }),
        useGamesHub.subscribe((now, past) => now.invites !== past.invites && onChange()),
      ]
      return () => {
        for (const cleanUp of cleanups) cleanUp()
      }
    },
  }
}
