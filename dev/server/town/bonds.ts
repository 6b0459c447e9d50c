import type { User, World } from '../world'

type Who = Pick<User, 'id'>
type Ties = Map<number, Set<number>>

const tiesOf = (ties: Ties, from: number): Set<number> => {
  const known = ties.get(from) ?? new Set()
  ties.set(from, known)
  return known
}

const follows = (world: World) => world.dataOf<Ties>('follows', () => new Map())
const followers = (world: World) => world.dataOf<Ties>('followers', () => new Map())
const likes = (world: World) => world.dataOf<Ties>('likes', () => new Map())

export function follow(world: World, who: Who, whom: Who): void {
  tiesOf(follows(world), who.id).add(whom.id)
  tiesOf(followers(world), whom.id).add(who.id)
}

export function unfollow(world: World, who: Who, whom: Who): void {
  tiesOf(follows(world), who.id).delete(whom.id)
  tiesOf(followers(world), whom.id).delete(who.id)
}

/** The users with these ids, without deleted accounts. */
export const usersOf = (world: World, ids: Iterable<number>): User[] => [...ids].flatMap((id) => world.users.get(id) ?? [])

/** Newest first, like all lists of users. */
export const followingOf = (world: World, { id }: Who) => usersOf(world, tiesOf(follows(world), id)).reverse()
export const followersOf = (world: World, { id }: Who) => usersOf(world, tiesOf(followers(world), id)).reverse()
/** Users who follow each other. */
export const friendsOf = (world: World, who: Who) => followingOf(world, who).filter(({ id }) => tiesOf(followers(world), who.id).has(id))
export const isFollowing = (world: World, who: Who, whom: Who) => tiesOf(follows(world), who.id).has(whom.id)

export function befriend(world: World, one: Who, other: Who): void {
  follow(world, one, other)
  follow(world, other, one)
}

/** Users whom someone likes, from cards or profiles. A like implies a view, and `like` records both. */
export const likesOf = (world: World, { id }: Who): Set<number> => tiesOf(likes(world), id)
export const likedBy = (world: World, whom: Who) =>
  usersOf(
    world,
    [...likes(world)].filter(([, liked]) => liked.has(whom.id)).map(([id]) => id),
  )

export function like(world: World, who: Who, whom: Who): void {
  likesOf(world, who).add(whom.id)
  if (!visitsTo(world, whom).has(who.id)) visit(world, who, whom)
}

/** Users whom someone has blocked or muted. */
export const blocksOf = (world: World, { id }: Who) =>
  world.dataOf(`blocks.${id}`, () => ({ block: new Set<number>(), mute: new Set<number>() }))
/** Whether one of the two has blocked the other. */
export const areApart = (world: World, one: Who, other: Who): boolean =>
  blocksOf(world, one).block.has(other.id) || blocksOf(world, other).block.has(one.id)
/** Whether a user may see a table or match with these players: their own, or one without a block between them and a player. */
export const canSeePlayers = (world: World, viewer: Who, players: readonly (number | null)[]): boolean =>
  players.includes(viewer.id) || !players.some((id) => id !== null && areApart(world, { id }, viewer))

export interface Visit {
  n: number
  at: number
}
/** Profile visits, by visited user and then by visitor. */
export const visitsTo = (world: World, { id }: Who): Map<number, Visit> => {
  const visits = world.dataOf('visits', () => new Map<number, Map<number, Visit>>())
  const own = visits.get(id) ?? new Map<number, Visit>()
  visits.set(id, own)
  return own
}

export function visit(world: World, who: Who, whom: Who, at = Date.now()): void {
  const visits = visitsTo(world, whom)
  const { n } = visits.get(who.id) ?? { n: 0 }
  // Inserted again, so that the latest visit comes last.
  visits.delete(who.id)
  visits.set(who.id, { n: n + 1, at })
}
