import { deedKind } from '#/core/net/deeds'
import { wireId } from '../wireId'
import type { GameInvite } from './hubStore'

/** Invitations that the person has turned down. */
export const declines = deedKind<{ id: number }>('invite.decline', {
  about: ({ id }) => id,
  call: ({ id }) => ({ path: `/games/invites/${wireId(id)}/decline` }),
})

/** Those that still ask: the server may name one that was turned down until it has heard of that. */
export const withoutDeclined = (invites: readonly GameInvite[]): GameInvite[] =>
  invites.filter(({ id }) => !declines.waiting().some(({ data }) => data.id === id))
