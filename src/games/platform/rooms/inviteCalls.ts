import type { TextKey } from '#/core/i18n/translate'
import { apiRequest, hasFields } from '#/core/net/request/apiClient'
import { ApiError } from '#/core/net/request/apiErrors'
import { FAILURE_TEXTS, type Failure, failureOf } from '#/core/net/request/failure'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { declines, withoutDeclined } from '../hub/declines'
import { type GameInvite, gamesState } from '../hub/hubStore'
import { refreshGamesHub } from '../hub/refreshHub'
import { absorbRoom, parseRoom, queuedLeaves, type RoomWire } from '../hub/rooms'
import { markPersonInvited } from '../lobby/waitedMatches'
import { type GameMatch, isMatchOver, parseMatch } from '../match/gameMatch'
import { wireId } from '../wireId'

export type InviteOutcome =
  | { ok: true; invite: GameInvite }
  /** `retryAfter`: in seconds. */
  | { ok: false; why: 'cooldown'; retryAfter: number | null }
  | { ok: false; why: 'blocked' | Failure }
export type InviteRefusal = Extract<InviteOutcome, { ok: false }>['why']

/** The message for each reason. */
export const INVITE_ERROR = {
  ...FAILURE_TEXTS,
  cooldown: 'gameInvite.cooldown',
  blocked: 'gameInvite.limited',
} as const satisfies Record<InviteRefusal, TextKey>

/** Screens use `useGameInvitesSent`, which also remembers when the person can be invited again. */
export async function sendGameInvite(userId: number, game: string): Promise<InviteOutcome> {
  try {
    const json = { user_id: userId, game }
    // The friend may accept although the response was lost.
    markPersonInvited(userId, game)
    const response = await apiRequest('/games/invites', { method: 'POST', changes: [], json, once: true, isValidResponse: hasFields })
    return { ok: true, invite: fieldsOf(response).data as GameInvite }
  } catch (error) {
    return error instanceof ApiError && error.code === 'cooldown'
      ? { ok: false, why: 'cooldown', retryAfter: numberOf(fieldsOf(error.body).retry_after) }
      : { ok: false, why: inviteRefusalOf(error) }
  }
}

/** Without a restriction of the account, 403 means a block. New invitations may also be refused because of the other user's settings. */
function inviteRefusalOf(error: unknown): 'blocked' | Failure {
  const why = failureOf(error)
  return why === 'refused' && (error as ApiError).status === 403 ? 'blocked' : why
}

/** `over`: the match of the invitation has already ended. */
type AcceptRefusal = 'opponent_offline' | 'closed' | 'over' | 'blocked' | Failure
/** `tablePath` returns where this leads. */
type AcceptOutcome = { ok: true; match: GameMatch | null; room: RoomWire | null } | { ok: false; why: AcceptRefusal }

/** The message for each reason. */
export const ACCEPT_ERROR: Record<AcceptRefusal, TextKey> = {
  ...FAILURE_TEXTS,
  opponent_offline: 'game.invite.offline',
  closed: 'game.invite.closed',
  over: 'game.match.over',
  blocked: 'game.invite.blocked',
}

function acceptRefusalOf(error: unknown): AcceptRefusal {
  const code = error instanceof ApiError ? error.code : null
  if (code === 'opponent_offline') return code
  return code === 'invite_closed' ? 'closed' : inviteRefusalOf(error)
}

export async function acceptGameInvite(id: number): Promise<AcceptOutcome> {
  try {
    void declines.cancel({ id })
    const call = { method: 'POST', changes: ['games'], once: true, isValidResponse: hasFields } as const
    const response = fieldsOf(await apiRequest(`/games/invites/${wireId(id)}/accept`, call))
    const { invites, set } = gamesState()
    set({ invites: invites.filter((invite) => invite.id !== id) })
    // The user may have left this table before.
    void queuedLeaves.cancel({ id: String(fieldsOf(response.room).id) })
    const match = parseMatch(response.match)
    if (match && isMatchOver(match)) return { ok: false, why: 'over' }
    const room = parseRoom(response.room)
    // The server's list may omit private tables. The match has to find the user on any screen, and after it, "Play again" has to know that
    // they were among friends.
    if (room) absorbRoom(room)
    return { ok: true, match, room }
  } catch (error) {
    void refreshGamesHub.runAgain()
    return { ok: false, why: acceptRefusalOf(error) }
  }
}

/** The invitation disappears at once, and the server is told as soon as possible. */
export async function declineGameInvite(id: number): Promise<void> {
  const queued = declines.enqueue({ id })
  const { invites, set } = gamesState()
  set({ invites: withoutDeclined(invites) })
  await queued
}
