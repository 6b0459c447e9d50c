import { queuedWrite } from '#/core/net/writeQueue'
import { wireId } from '../wireId'
import type { GameInvite } from './hubStore'

/** Invitations that the user has declined. */
export const declines = queuedWrite<{ id: number }>('invite.decline', {
  changes: ['games'],
  dedupeKey: ({ id }) => id,
  call: ({ id }) => ({ path: `/games/invites/${wireId(id)}/decline` }),
})

/** The invitations that are still open. A list that was requested before the server got a refusal still contains the declined one. */
export const withoutDeclined = (invites: readonly GameInvite[]): GameInvite[] =>
  invites.filter(({ id }) => !declines.recent().some(({ data }) => data.id === id))
