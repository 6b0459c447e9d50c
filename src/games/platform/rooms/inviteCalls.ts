import { ApiError, apiRequest, hasFields, isTooSoon, newOperation } from '#/core/net/apiClient'
import { fromServer } from '#/core/net/withoutAccount'
import { fieldsOf, numberOf } from '#/lib/readFields'
import type { TextKey } from '#/ui/i18n/translate'
import { declines, withoutDeclined } from '../hub/declines'
import { type GameInvite, gamesState } from '../hub/hubStore'
import { refreshGamesHub } from '../hub/refreshHub'
import { leavings, type RoomWire, readRoom } from '../hub/rooms'
import { noteBack, noteInvited } from '../lobby/waitedAtStore'
import { type GameMatch, isMatchOver, readMatch } from '../match/gameMatch'
import { wireId } from '../wireId'

export type InviteOutcome =
  | { ok: true; invite: GameInvite }
  /** `retryAfter`: in seconds. */
  | { ok: false; why: 'cooldown'; retryAfter: number | null }
  | { ok: false; why: 'offline' | 'blocked' | 'other' }
export type InviteRefusal = Extract<InviteOutcome, { ok: false }>['why']

/** The message for each reason. */
export const INVITE_TROUBLE = {
  offline: 'quiz.error.offline',
  cooldown: 'gameInvite.cooldown',
  blocked: 'game.invite.blocked',
  other: 'quiz.error.offline',
} as const satisfies Record<InviteRefusal, TextKey>

/** Screens use `useGameInvitesSent`, which also remembers when the person can be invited again. */
export function sendGameInvite(userId: number, game: string): Promise<InviteOutcome> {
  const ask = async (): Promise<InviteOutcome> => {
    const json = { user_id: userId, game }
    const reply = await apiRequest('/games/invites', { method: 'POST', json, once: newOperation(), isAnswer: hasFields })
    noteInvited(userId, game)
    return { ok: true, invite: fieldsOf(reply).data as GameInvite }
  }
  return fromServer<InviteOutcome>({ ok: false, why: 'offline' }, ask, (error) => {
    if (!(error instanceof ApiError)) return { ok: false, why: 'other' }
    if (isTooSoon(error)) return { ok: false, why: 'cooldown', retryAfter: numberOf(fieldsOf(error.body).retry_after) }
    return { ok: false, why: error.status === 403 ? 'blocked' : 'other' }
  })
}

/** `over`: the match of the invitation has already ended. */
type AcceptRefusal = 'offline' | 'opponent_offline' | 'closed' | 'over' | 'blocked' | 'other'
/** `tablePath` returns where this leads. */
type AcceptOutcome = { ok: true; match: GameMatch | null; room: RoomWire | null } | { ok: false; why: AcceptRefusal }

/** The message for each reason. */
export const ACCEPT_TROUBLE: Record<AcceptRefusal, TextKey> = {
  offline: 'quiz.error.offline',
  opponent_offline: 'game.invite.offline',
  closed: 'game.invite.closed',
  over: 'game.match.over',
  blocked: 'game.invite.blocked',
  other: 'quiz.error.offline',
}

function whyRefused(error: unknown): AcceptRefusal {
  if (!(error instanceof ApiError)) return 'offline'
  if (error.code === 'opponent_offline') return 'opponent_offline'
  if (error.code === 'invite_closed') return 'closed'
  return error.status === 403 ? 'blocked' : 'other'
}

export function acceptGameInvite(id: number): Promise<AcceptOutcome> {
  const ask = async (): Promise<AcceptOutcome> => {
    void declines.drop({ id })
    const call = { method: 'POST', once: 'ever', isAnswer: hasFields } as const
    const reply = fieldsOf(await apiRequest(`/games/invites/${wireId(id)}/accept`, call))
    const { invites, set } = gamesState()
    set({ invites: invites.filter((invite) => invite.id !== id) })
    // The user may have left this table before.
    const table = String(fieldsOf(reply.room).id)
    noteBack(table)
    void leavings.drop({ id: table })
    const match = readMatch(reply.match)
    return match && isMatchOver(match) ? { ok: false, why: 'over' } : { ok: true, match, room: readRoom(reply.room) }
  }
  return fromServer<AcceptOutcome>({ ok: false, why: 'offline' }, ask, (error) => {
    void refreshGamesHub()
    return { ok: false, why: whyRefused(error) }
  })
}

/** The invitation disappears at once, and the server is told as soon as possible. */
export async function declineGameInvite(id: number): Promise<void> {
  const told = declines.tell({ id })
  const { invites, set } = gamesState()
  set({ invites: withoutDeclined(invites) })
  await told
}
