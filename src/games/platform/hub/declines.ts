import { queuedWrite } from '#/core/net/writing/writeQueue'
import { wireId } from '../wireId'
import type { GameInvite } from './hubStore'

/** Invitations that the user has declined. */
export const declines = queuedWrite<{ id: number }>('invite.decline', {
  changes: ['games'],
  dedupeKey: ({ id }) => id,
  call: ({ id }) => ({ path: `/games/invites/${wireId(id)}/decline` }),
  onRefused: null,
})

/** Without the invitations whose refusal the server hasn't got yet. */
export const withoutDeclined = (invites: readonly GameInvite[]): GameInvite[] =>
  invites.filter(({ id }) => !declines.pending().some(({ data }) => data.id === id))
