import { type Match, matchById, matchCard } from '../matches/matches'
import { openRoom, type Room, roomById, roomCard, startRoom, takeSeat } from '../matches/rooms'
import { Failure, type Here, route } from '../route'
import { areApart } from '../town/bonds'
import { userCard } from '../town/card'
import { scheduleEvent } from '../town/life'
import type { User, World } from '../world'
import { chatBetween, mayReach, sendMessage } from './chats'
import { actorOf, notifyUser } from './notifications'
import { personOf } from './people'

interface Invite {
  id: number
  game: string
  from: number
  to: number
  at: number
  /** Accepted or declined. It still counts for the interval until the next invitation. */
  answered?: boolean
  /** The table that was opened when the invitation was accepted. */
  room?: number
}

const REST_MS = 60 * 60_000
/** If two users accept each other's invitations within this time, they get one match. */
const AT_ONCE_MS = 10_000
const OPEN_MS = 12 * REST_MS

const allInvites = (world: World) => world.dataOf('invites', () => new Map<number, Invite>())

/** Invitations that the user can still answer, from accounts that still exist. */
export const invitesTo = (world: World, user: User): Invite[] =>
  [...allInvites(world).values()].filter(
    ({ from, to, answered, at }) => to === user.id && !answered && Date.now() - at < OPEN_MS && world.users.has(from),
  )

export const inviteById = (world: World, id: number): Invite | undefined => allInvites(world).get(id)

/** The invited user sees it in the games hub, in the notifications and in the conversation. */
export function createInvite(here: Here, from: User, to: User, game: string): Invite {
  const { world } = here
  const made = { id: world.nextId(), game, from: from.id, to: to.id, at: Date.now() }
  allInvites(world).set(made.id, made)
  notifyUser(here, to, 'game.invite', { actor: actorOf(from), inviteId: made.id, game })
  if (from.ways)
    sendMessage(here, chatBetween(world, from, to), from, { kind: 'game', payload: { game, state: 'invite', invite_id: made.id } })
  return made
}

function findStarted(here: Here, { from, to }: Invite): { room: Room; match: Match } | null {
  const other = [...allInvites(here.world).values()].findLast(
    (invite) => invite.from === to && invite.to === from && invite.room !== undefined,
  )
  const room = other && roomById(here, other.room)
  if (room?.state !== 'started') return null
  const match = matchById(here, room.match)
  return Date.now() - match.startedAt < AT_ONCE_MS ? { room, match } : null
}

/**
 * Seats both users at a new private table, which starts their match. If the other user's invitation has just started a match, returns
 * that match.
 */
export function acceptInvite(here: Here, invitation: Invite): { room: Room; match: Match } {
  const [from, to] = [here.world.users.get(invitation.from)!, here.world.users.get(invitation.to)!]
  const begun = findStarted(here, invitation)
  if (begun) {
    invitation.answered = true
    return begun
  }
  const room = openRoom(here, from, invitation.game, { isPrivate: true })
  const match = takeSeat(here, room, to) ?? startRoom(here, room)
  Object.assign(invitation, { answered: true, room: room.id })
  notifyUser(here, from, 'game.accepted', { actor: actorOf(to), roomId: room.id, matchId: match.id, game: invitation.game })
  return { room, match }
}

function invitationFor(world: World, user: User, id: unknown): Invite {
  const found = invitesTo(world, user).find((invite) => invite.id === Number(id))
  if (!found) throw new Failure(409, 'invite_closed')
  return found
}

const cardOf = (world: World, { id, game, from }: Invite, viewer: User) => ({
  id,
  game,
  from: userCard(world, world.users.get(from)!, viewer),
})

export const invites = [
  route('GET /games/invites', ({ world, user }) => ({ data: invitesTo(world, user).map((invite) => cardOf(world, invite, user)) })),
  route('POST /games/invites', { user_id: 'number', game: 'text' }, (call) => {
    const { world, user, body } = call
    const other = personOf(call, body.user_id)
    if (areApart(world, user, other) || !mayReach(world, user, other)) throw new Failure(403, 'blocked')
    const last = [...allInvites(world).values()].findLast(({ from, to }) => from === user.id && to === other.id)
    const rest = (last?.at ?? 0) + REST_MS - Date.now()
    if (rest > 0) throw new Failure(429, 'cooldown', { retry_after: Math.ceil(rest / 1000) })
    const made = createInvite(call, user, other, body.game)
    scheduleEvent(world, 'invites.sent', 8, { invite: made.id })
    return { data: cardOf(world, made, user) }
  }),
  route('POST /games/invites/:id/accept', (call) => {
    const { world, user, params } = call
    const found = invitationFor(world, user, params.id)
    const from = world.users.get(found.from)!
    if (areApart(world, user, from)) throw new Failure(403, 'blocked')
    // A resident comes when called; any other user has to be online.
    if (!from.ways && !userCard(world, from, from).online) throw new Failure(409, 'opponent_offline')
    const { room, match } = acceptInvite(call, found)
    return { match: matchCard(world, match, user), room: roomCard(call, room, user) }
  }),
  route('POST /games/invites/:id/decline', ({ world, user, params }) => {
    invitationFor(world, user, params.id).answered = true
  }),
]
