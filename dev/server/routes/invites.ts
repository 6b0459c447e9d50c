import type { Realtime } from '../realtime'
import { Failure, route } from '../route'
import { userCard } from '../town/card'
import { plan } from '../town/life'
import type { User, World } from '../world'
import { chatBetween, say } from './chats'
import { actorOf, notify } from './notifications'
import { personOf } from './people'

interface Invite {
  id: number
  game: string
  from: number
  to: number
  at: number
}

const REST_MS = 60 * 60_000

export const invitesOf = (world: World) => world.bag('invites', () => new Map<number, Invite>())

/** Who is invited sees it in the games hub, among the notifications and in the conversation. */
export function invite(here: { world: World; realtime: Realtime }, from: User, to: User, game: string): Invite {
  const { world } = here
  const made = { id: world.nextId(), game, from: from.id, to: to.id, at: Date.now() }
  invitesOf(world).set(made.id, made)
  notify(here, to, 'game.invite', { actor: actorOf(from), inviteId: made.id, game })
  if (from.ways) say(here, chatBetween(world, from, to), from, { kind: 'game', payload: { game, state: 'invite', invite_id: made.id } })
  return made
}

function takeInvite(world: World, user: User, id: unknown): Invite {
  const found = invitesOf(world).get(Number(id))
  if (found?.to !== user.id) throw new Failure(409, 'invite_closed')
  invitesOf(world).delete(found.id)
  return found
}

const cardOf = (world: World, { id, game, from, at }: Invite, viewer: User) => ({
  id,
  game,
  at,
  from: userCard(world, world.users.get(from)!, viewer),
})

export const invites = [
  route('GET /games/invites', ({ world, user }) => ({
    data: [...invitesOf(world).values()].filter(({ to }) => to === user.id).map((one) => cardOf(world, one, user)),
  })),
  route('POST /games/invites', (call) => {
    const { world, user, body } = call
    const other = personOf(call, body.user_id)
    const last = [...invitesOf(world).values()].findLast(({ from, to }) => from === user.id && to === other.id)
    const rest = (last?.at ?? 0) + REST_MS - Date.now()
    if (rest > 0) throw new Failure(429, 'cooldown', { retry_after: Math.ceil(rest / 1000) })
    const made = invite(call, user, other, String(body.game))
    plan(world, 'invites.sent', 8, { invite: made.id })
    return { data: cardOf(world, made, user) }
  }),
  /** The match itself is the game's to begin. */
  route('POST /games/invites/:id/accept', ({ world, user, params }) => {
    takeInvite(world, user, params.id)
    return { match: null, room: null }
  }),
  route('POST /games/invites/:id/decline', ({ world, user, params }) => {
    takeInvite(world, user, params.id)
  }),
]
