import { create } from 'zustand'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { persisted } from '#/core/storage/persistedStore'
import { idOf } from '#/lib/readFields'
import { array, fields, number, object, record, string } from '#/lib/schema'
import { DAY } from '#/lib/time'
import { gamesState } from '../hub/hubStore'
import { openTablesOfMine, queuedLeaves, startedTablesOfMine } from '../hub/rooms'
import type { GameMatch } from '../match/gameMatch'

/**
 * Tables where the user has waited, with the time at which each closes. They are persisted until the user has been told about the match
 * that began there, because another player may join while the app is closed.
 */
export const useWaitedTables = create<WaitedAt>()(
  persisted((): WaitedAt => ({ tables: {}, kinds: {}, invited: {}, left: {}, declined: {} }), {
    name: 'kv.waitedAt',
    scope: 'account',
    read: fields({
      tables: record(number),
      kinds: record(string),
      invited: record(object({ game: string, at: number, before: array(string) })),
      left: record(object({ code: string, at: number })),
      declined: record(number),
    }),
  }),
)

interface WaitedAt {
  tables: Record<number, number>
  /** The kinds of match at the tables that the user has opened, such as a time control. */
  kinds: Record<number, string>
  invited: Record<number, Invited>
  left: Record<number, Left>
  /** Matches that the user didn't want to join when they began, with the time of that answer. */
  declined: Record<number, number>
}

export function noteKind(table: number, kind: string): void {
  useWaitedTables.setState(({ kinds }) => ({ kinds: { ...kinds, [table]: kind } }))
}

/** A table that the user has left. The server may learn this only after another player has joined. */
interface Left {
  code: string
  at: number
}

export function markTableLeft(table: number | string): void {
  const code = gamesState().roomsWire[table]?.code
  if (code) useWaitedTables.setState(({ left }) => ({ left: { ...left, [table]: { code, at: serverNow() } } }))
}

/** The user is at the table again, or about to join it. */
export function markTableRejoined(table: number | string): void {
  useWaitedTables.setState(({ left: { [Number(table)]: _, ...left } }) => ({ left }))
}

/** Whether a match has begun at a table that the user had left. */
export const isAtLeftTable = ({ code }: GameMatch): boolean =>
  Object.values(useWaitedTables.getState().left).some((table) => table.code === idOf(code))

/** From now on, the match opens only when the user asks for it. */
export function markMatchDeclined(match: number): void {
  useWaitedTables.setState(({ declined }) => ({ declined: { ...declined, [match]: serverNow() } }))
}

export function markMatchWanted(match: number): void {
  useWaitedTables.setState(({ declined: { [match]: _, ...declined } }) => ({ declined }))
}

export const isDeclined = (match: number): boolean => Object.hasOwn(useWaitedTables.getState().declined, match)

/** An invitation from the user, stored in the same way by the id of the invited person. */
interface Invited {
  game: string
  at: number
  /** The matches that were already running. */
  before: string[]
}

export function markPersonInvited(person: number, game: string): void {
  const before = (gamesState().active ?? []).map(({ id }) => id)
  useWaitedTables.setState(({ invited }) => ({ invited: { ...invited, [person]: { game, at: serverNow(), before } } }))
}

/** Matches that began through the user's invitations and that the user hasn't been told about yet. */
export const matchesOfInvited = (): { match: number; person: number }[] =>
  (gamesState().active ?? []).flatMap(({ id, game, opponent }) => {
    const invited = useWaitedTables.getState().invited[opponent.id]
    return invited?.game === game && !invited.before.includes(id) ? [{ match: Number(id), person: opponent.id }] : []
  })

export const hasWaitedAt = (table: number): boolean => Object.hasOwn(useWaitedTables.getState().tables, table)

/** Updates what the user is waiting for, has left or has declined. `isHeard`: whether the user has been told about a match. */
export function noteWaiting(isHeard: (match: number) => boolean): void {
  const { tables, kinds, invited, left, declined } = useWaitedTables.getState()
  const known = gamesState().roomsWire
  // Until the server knows that the user has left, another player may still join there.
  const isLeaving = (table: string) => queuedLeaves.pending().some(({ data }) => String(data.id) === table)
  const unread = Object.entries(tables).filter(([id, until]) => (!known[id] || isLeaving(id)) && elapsedSince(until) < DAY)
  const begun = startedTablesOfMine().filter(({ id, match_id }) => hasWaitedAt(id) && !isHeard(match_id))
  const now = Object.fromEntries([...unread, ...[...openTablesOfMine(), ...begun].map(({ id, expires_at }) => [id, expires_at] as const)])
  const kept = Object.fromEntries(Object.entries(kinds).filter(([id]) => Object.hasOwn(now, id)))
  const answered = matchesOfInvited().filter(({ match }) => isHeard(match))
  const pendingInvites = Object.fromEntries(
    Object.entries(invited).filter(([id, { at }]) => elapsedSince(at) < DAY && !answered.some(({ person }) => person === Number(id))),
  )
  // A user who has joined the match anyway can return to it like to any other.
  const hasOpened = (match: number | null | undefined) => gamesState().opened.includes(match ?? 0)
  const away = Object.fromEntries(Object.entries(left).filter(([id, { at }]) => elapsedSince(at) < DAY && !hasOpened(known[id]?.match_id)))
  const unwanted = Object.fromEntries(Object.entries(declined).filter(([id, at]) => elapsedSince(at) < DAY && !hasOpened(Number(id))))
  const next = { tables: now, kinds: kept, invited: pendingInvites, left: away, declined: unwanted }
  if (JSON.stringify(next) !== JSON.stringify({ tables, kinds, invited, left, declined })) useWaitedTables.setState(next)
}
