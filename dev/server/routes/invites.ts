import { begunMatches, gameSettings, isPlaying, type Match, matchById, matchCard } from '../matches/matches'
import { hasPlaceFor, notifyPlayers, openRoom, type Room, roomCard, roomsOf, startRoom, takeSeat } from '../matches/rooms'
import { rulesOf } from '../matches/rules'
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
  /** The sender's settings at that time. The match begins with them, however late it is accepted. */
  settings?: Record<string, unknown>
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

const isDaily = (settings: unknown) => (settings as { tc?: unknown } | undefined)?.tc === 'daily'

/** Whether the two have met for this game in another way since. A quick game doesn't replace one that lasts for days. */
const isReplaced = (world: World, { game, from, to, at, settings }: Invite): boolean =>
  begunMatches(world, game, [from, to], at, Date.now() - AT_ONCE_MS).some(({ board }) => isDaily(board) || !isDaily(settings))

/** The sender's account may have been deleted, or the invited user may have limited who can reach them. */
function mayStillInvite(world: World, { from, to }: Invite): boolean {
  const [sender, invited] = [world.users.get(from), world.users.get(to)]
  return !!sender && !!invited && mayReach(world, sender, invited)
}

/** Invitations that the user can still answer. */
export const invitesTo = (world: World, user: User): Invite[] =>
  [...allInvites(world).values()].filter(
    (invite) =>
      invite.to === user.id &&
      !invite.answered &&
      Date.now() - invite.at < OPEN_MS &&
      mayStillInvite(world, invite) &&
      !isReplaced(world, invite),
  )

export const inviteById = (world: World, id: number): Invite | undefined => allInvites(world).get(id)

/** The invited user sees it in the games hub, in the notifications and in the conversation. */
export function createInvite(here: Here, from: User, to: User, game: string): Invite {
  const { world } = here
  const made = { id: world.nextId(), game, from: from.id, to: to.id, at: Date.now(), settings: { ...gameSettings(world, from, game) } }
  allInvites(world).set(made.id, made)
  notifyUser(here, to, 'game.invite', { actor: actorOf(from), inviteId: made.id, game })
  if (from.ways)
    sendMessage(here, chatBetween(world, from, to), from, { kind: 'game', payload: { game, state: 'invite', invite_id: made.id } })
  return made
}

/**
 * Where the sender already is: in a match that the two have just begun, perhaps through an invitation to another game, or at a table for more
 * than two, if that is private or others wait there. Otherwise, such a table of the friend. A cup's table waits for players of the cup.
 */
function findTable(here: Here, { game, from, to }: Invite): Room | undefined {
  const isShared = (room: Room) => room.private || (room.state === 'open' && room.cup === null && room.players.length > 1)
  const hasPlace = (room: Room, guest: number) =>
    isShared(room) && room.game === game && rulesOf(game).seats(game).length > 2 && hasPlaceFor(here, room, here.world.users.get(guest)!)
  const theirs = [...allInvites(here.world).values()].findLast((invite) => invite.from === to && invite.to === from && invite.room)
  const matchAt = ({ state, match }: Room) => (state === 'started' ? matchById(here, match) : null)
  const rooms = roomsOf(here).filter((room) => {
    const match = matchAt(room)
    return ![from, to].some((id) => match && room.players.includes(id) && !isPlaying(match, id))
  })
  const isSendersTable = (room: Room) => {
    const match = matchAt(room)
    const isForBoth = room.players.includes(to) && (room.game === game || room.id === theirs?.room)
    return (match && isForBoth && Date.now() - match.startedAt < AT_ONCE_MS) || hasPlace(room, to)
  }
  return (
    rooms.find((room) => room.players.includes(from) && isSendersTable(room)) ??
    rooms.find((room) => room.players.includes(to) && hasPlace(room, from))
  )
}

/** Seats the two at one private table, and starts its match. All whom a user invites to a game for more than two meet there. */
export function acceptInvite(here: Here, invitation: Invite): { room: Room; match: Match } {
  const { game, settings } = invitation
  const [from, to] = [here.world.users.get(invitation.from)!, here.world.users.get(invitation.to)!]
  const room = findTable(here, invitation) ?? openRoom(here, from, game, { isPrivate: true, settings })
  const wasOpen = room.state === 'open'
  const guest = room.players.includes(to.id) ? from : to
  const isNew = wasOpen || !room.players.includes(guest.id)
  const match = takeSeat(here, room, guest) ?? startRoom(here, room)
  Object.assign(invitation, { answered: true, room: room.id })
  if (isNew) notifyUser(here, from, 'game.accepted', { actor: actorOf(to), roomId: room.id, matchId: match.id, game })
  if (wasOpen) notifyPlayers(here, room, [from.id, to.id])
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
    // A resident comes when called; any other user has to be online, unless a move may take a day or other friends are at their table.
    const table = findTable(call, found)
    const hasFriends = table?.private && table.players.includes(from.id) && table.players.some((id) => id !== from.id && id !== user.id)
    if (!from.ways && !isDaily(found.settings) && !hasFriends && !userCard(world, from, from).online)
      throw new Failure(409, 'opponent_offline')
    const { room, match } = acceptInvite(call, found)
    return { match: matchCard(world, match, user), room: roomCard(call, room, user) }
  }),
  route('POST /games/invites/:id/decline', ({ world, user, params }) => {
    invitationFor(world, user, params.id).answered = true
  }),
]
