import { ApiError, apiRequest } from '#/core/net/apiClient'
import { hasSession } from '#/core/net/tokens'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { type GameInvite, gamesState } from '../hub/hubStore'
import { refreshGamesHub } from '../hub/refreshHub'
import { type RoomWire, readRoom } from '../hub/rooms'
import { type GameMatch, readMatch } from '../match/gameMatch'
import { wireId } from '../wireId'

export type InviteOutcome =
  | { ok: true; invite: GameInvite }
  /** `retryAfter`: in seconds. */
  | { ok: false; why: 'cooldown'; retryAfter: number | null }
  | { ok: false; why: 'offline' | 'blocked' | 'other' }

export async function sendGameInvite(userId: number, game: string): Promise<InviteOutcome> {
  if (!hasSession()) return { ok: false, why: 'offline' }
  try {
    const reply = await apiRequest('/games/invites', { method: 'POST', json: { user_id: userId, game }, once: true })
    return { ok: true, invite: fieldsOf(reply).data as GameInvite }
  } catch (error) {
    if (!(error instanceof ApiError)) return { ok: false, why: 'other' }
    if (error.status === 429) return { ok: false, why: 'cooldown', retryAfter: numberOf(fieldsOf(error.body).retry_after) }
    return { ok: false, why: error.status === 403 ? 'blocked' : 'other' }
  }
}

/** Where it leads, `tablePath` says. */
type AcceptOutcome =
  | { ok: true; match: GameMatch | null; room: RoomWire | null }
  | { ok: false; why: 'offline' | 'opponent_offline' | 'closed' | 'blocked' | 'other' }

function whyRefused(error: unknown): Extract<AcceptOutcome, { ok: false }>['why'] {
  if (!(error instanceof ApiError)) return 'offline'
  if (error.code === 'opponent_offline') return 'opponent_offline'
  if (error.code === 'invite_closed') return 'closed'
  return error.status === 403 ? 'blocked' : 'other'
}

function forgetInvite(id: number): void {
  const { invites, set } = gamesState()
  set({ invites: invites.filter((invite) => invite.id !== id) })
}

export async function acceptGameInvite(id: number): Promise<AcceptOutcome> {
  if (!hasSession()) return { ok: false, why: 'offline' }
  try {
    const reply = fieldsOf(await apiRequest(`/games/invites/${wireId(id)}/accept`, { method: 'POST', once: true }))
    forgetInvite(id)
    return { ok: true, match: readMatch(reply.match), room: readRoom(reply.room) }
  } catch (error) {
    void refreshGamesHub()
    return { ok: false, why: whyRefused(error) }
  }
}

export async function declineGameInvite(id: number): Promise<void> {
  if (!hasSession()) return
  await apiRequest(`/games/invites/${wireId(id)}/decline`, { method: 'POST' }).catch(() => {})
  forgetInvite(id)
}
