import { serverDayStart } from '#/core/clock/serverDay'
import { includesFolded, searchTokens } from '#/core/text/match'
import { normalizeText } from '#/core/text/normalize'
import { type Call, Failure, pageOf, route } from '../route'
import {
  areApart,
  blocksOf,
  follow,
  followersOf,
  followingOf,
  friendsOf,
  isFollowing,
  likedBy,
  likesOf,
  unfollow,
  usersOf,
  visit,
  visitsTo,
} from '../town/bonds'
import { countsOf, userCard } from '../town/card'
import { scheduleEvent } from '../town/life'
import { isInvisible, privacyOf } from '../town/privacy'
import type { User, World } from '../world'
import { addTally } from './badges'
import { actorOf, notifyUser, seeNotificationsOf } from './notifications'

/** The user that a request names, by id or username. */
export function personOf({ world }: Pick<Call, 'world'>, handle: unknown): User {
  const name = String(handle)
  const user = /^\d+$/.test(name) ? world.users.get(Number(name)) : world.findUser(({ username }) => username === name)
  if (!user) throw new Failure(404, 'not_found')
  return user
}

/** The same from the caller's point of view: a user who blocked the caller can't be found. */
export function personFor(call: Pick<Call, 'world' | 'user'>, handle: unknown): User {
  const other = personOf(call, handle)
  if (blocksOf(call.world, other).block.has(call.user.id)) throw new Failure(404, 'not_found')
  return other
}

/** A page of the users whom the caller can see, with their total number. */
export function peoplePage(call: Pick<Call, 'world' | 'user' | 'query'>, people: readonly User[]) {
  const seen = people.filter((person) => !areApart(call.world, person, call.user))
  const { data, meta } = pageOf(seen, call)
  return { data: data.map((person) => userCard(call.world, person, call.user)), meta: { ...meta, total: seen.length } }
}

/** Users whom a user can see: neither has blocked the other. */
export const peopleFor = (world: World, user: User): User[] =>
  [...world.users.values()].filter((other) => other !== user && other.name && !areApart(world, other, user))

const viewersOf = (world: World, user: User, since: number) =>
  usersOf(
    world,
    [...visitsTo(world, user)].filter(([, { at }]) => at >= since).map(([id]) => id),
  ).reverse()

addTally(({ world }, user) => {
  const likes = likesOf(world, user)
  const liked = likedBy(world, user)
  return {
    'like.sent': likes.size,
    'like.got': liked.length,
    match: liked.filter(({ id }) => likes.has(id)).length,
    views: countsOf(world, user).views,
  }
})

/** Records a profile visit and notifies the visited user at once, with the visitor's name if the visitor allows it. */
export function recordVisit({ world, realtime }: Pick<Call, 'world' | 'realtime'>, who: User, whom: User, leavesName = true): void {
  if (areApart(world, who, whom)) return
  visit(world, who, whom)
  realtime.sendToUser(whom, 'profile.viewed', leavesName ? { user_id: who.id, who: who.name, avatar: who.me.avatar ?? null } : {})
}

const MAX_FOUND = 20

export const people = [
  route('POST /me/presence', ({ user }) => {
    user.seenAt = Date.now()
  }),
  route('GET /me/friends?limit&cursor', (call) => peoplePage(call, friendsOf(call.world, call.user))),
  route('GET /me/liked-by?limit&cursor', (call) => peoplePage(call, likedBy(call.world, call.user))),
  route('GET /me/viewers?limit&cursor&scope', (call) => {
    const { world, user, query } = call
    const page = peoplePage(call, viewersOf(world, user, query.get('scope') === 'today' ? serverDayStart(Date.now()) : 0))
    const { views: all, views_today: today } = countsOf(world, user)
    return { ...page, meta: { ...page.meta, totals: { today, all } } }
  }),

  route('GET /search/users?q', (call) => {
    const tokens = searchTokens(call.query.get('q') ?? '')
    const found = peopleFor(call.world, call.user).filter((person) => {
      const text = normalizeText(`${person.name} ${person.username}`)
      return !privacyOf(person).hidden && tokens.length > 0 && tokens.every((token) => includesFolded(text, token))
    })
    return { data: found.slice(0, MAX_FOUND).map((person) => userCard(call.world, person, call.user)) }
  }),

  route('GET /users/:handle', (call) => ({ data: userCard(call.world, personFor(call, call.params.handle), call.user) })),
  /** The public web profile, for people without an account. */
  route('GET /web/users/:handle', (call) => {
    const other = personOf(call, call.params.handle)
    if (privacyOf(other).web === false) throw new Failure(404, 'not_found')
    return { data: userCard(call.world, other) }
  }),
  route('GET /users/:id/followers?limit&cursor', (call) => peoplePage(call, followersOf(call.world, personFor(call, call.params.id)))),
  route('GET /users/:id/following?limit&cursor', (call) => peoplePage(call, followingOf(call.world, personFor(call, call.params.id)))),
  route('POST /users/:id/follow', (call) => {
    const { world, user, params } = call
    const other = personFor(call, params.id)
    if (other === user) throw new Failure(422, 'validation')
    if (areApart(world, user, other)) throw new Failure(403, 'blocked')
    if (isFollowing(world, user, other)) return
    follow(world, user, other)
    notifyUser(call, other, 'people.follow', { actor: actorOf(user) })
    scheduleEvent(world, 'people.followed', 15, { who: user.id, whom: other.id })
  }),
  route('DELETE /users/:id/follow', (call) => unfollow(call.world, call.user, personOf(call, call.params.id))),
  route('POST /views', { ids: 'number[]' }, (call) => {
    const { world, user, body } = call
    if (!isInvisible(user)) for (const other of usersOf(world, body.ids)) if (other !== user) recordVisit(call, user, other)
  }),

  route('GET /me/blocks', ({ world, user }) => {
    const { block, mute } = blocksOf(world, user)
    return { people: usersOf(world, block).map((person) => userCard(world, person, user)), blocked: [...block], muted: [...mute] }
  }),
  route('POST /blocks', { user_id: 'number', kind: 'text' }, (call) => {
    const { world, user, body } = call
    const id = Number(body.user_id)
    // The owner of a deleted account may return.
    const isDeleted = world.dataOf('deletedAccounts', () => new Map<number, unknown>()).has(id)
    const other = isDeleted ? { id } : personOf(call, id)
    blocksOf(world, user)[body.kind === 'mute' ? 'mute' : 'block'].add(other.id)
    if (body.kind === 'mute') return
    likesOf(world, user).delete(id)
    unfollow(world, user, other)
    unfollow(world, other, user)
    seeNotificationsOf(world, user, id)
  }),
]
