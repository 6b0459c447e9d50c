import { create } from 'zustand'
import { elapsedSince, serverNow } from '#/core/net/serverClock'
import { kept } from '#/lib/keptStore'
import { listed, mapped, number, record, shaped, text } from '#/lib/shapes'
import { DAY } from '#/lib/time'
import { gamesState } from '../hub/hubStore'
import { leavings, openTablesOfMine, startedTablesOfMine } from '../hub/rooms'

/**
 * The tables at which the person has waited, with the time at which each closes, until they have heard of the match that began there: also
 * when somebody sits down while the app is closed.
 */
export const useWaitedAt = create<{ tables: Record<number, number>; invited: Record<number, Invited> }>()(
  kept(() => ({ tables: {}, invited: {} }), {
    name: 'kv.waitedAt',
    read: shaped({ tables: mapped(number), invited: mapped(record({ game: text, at: number, before: listed(text) })) }),
  }),
)

/** An invitation of the person's, kept by whom they have invited, in the same way. */
interface Invited {
  game: string
  at: number
  /** The matches that ran already. */
  before: string[]
}

export function noteInvited(person: number, game: string): void {
  const before = (gamesState().active ?? []).map(({ id }) => id)
  useWaitedAt.setState(({ invited }) => ({ invited: { ...invited, [person]: { game, at: serverNow(), before } } }))
}

/** The matches that have come of the person's invitations, and of which they haven't heard yet. */
export const matchesOfInvited = (): { match: number; person: number }[] =>
  (gamesState().active ?? []).flatMap(({ id, game, opponent }) => {
    const invited = useWaitedAt.getState().invited[opponent.id]
    return invited?.game === game && !invited.before.includes(id) ? [{ match: Number(id), person: opponent.id }] : []
  })

export const hasWaitedAt = (table: number): boolean => Object.hasOwn(useWaitedAt.getState().tables, table)

/** Takes note of where the person waits now. `isHeard`: they know of that match. */
export function noteWaiting(isHeard: (match: number) => boolean): void {
  const { tables, invited } = useWaitedAt.getState()
  const known = gamesState().roomsWire
  // Until the server has heard that they got up, somebody may still sit down there.
  const isLeaving = (table: string) => leavings.waiting().some(({ data }) => String(data.id) === table)
  const unread = Object.entries(tables).filter(([id, until]) => (!known[id] || isLeaving(id)) && elapsedSince(until) < DAY)
  const begun = startedTablesOfMine().filter(({ id, match_id }) => hasWaitedAt(id) && !isHeard(match_id))
  const now = Object.fromEntries([...unread, ...[...openTablesOfMine(), ...begun].map(({ id, expires_at }) => [id, expires_at] as const)])
  const answered = matchesOfInvited().filter(({ match }) => isHeard(match))
  const asked = Object.fromEntries(
    Object.entries(invited).filter(([id, { at }]) => elapsedSince(at) < DAY && !answered.some(({ person }) => person === Number(id))),
  )
  if (JSON.stringify([now, asked]) !== JSON.stringify([tables, invited])) useWaitedAt.setState({ tables: now, invited: asked })
}
