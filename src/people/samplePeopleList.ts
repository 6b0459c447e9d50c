import { MINUTE } from '#/lib/time'
import type { PeopleListKind } from './peopleListsStore'
import type { Person } from './person'

interface Known {
  following: readonly number[]
  followers: readonly number[]
  /** How many people the list should contain. */
  count: number
  now: number
}

/** A list of sample people, for users without an account. */
export function samplePeopleList(kind: PeopleListKind, people: readonly Person[], { following, followers, count, now }: Known): Person[] {
  if (kind === 'following') return people.filter(({ id }) => following.includes(id))
  if (kind === 'followers') return people.filter(({ id }) => followers.includes(id))
  if (kind === 'friends') return people.filter(({ id }) => following.includes(id) && followers.includes(id))
  if (kind === 'likes') return [...people.slice(3), ...people.slice(0, 3)].slice(0, count)
  return people.slice(0, count).map((person, k) => ({ ...person, visit: { n: 1 + ((k + 1) % 5), at: now - (k + 1) * MINUTE } }))
}
