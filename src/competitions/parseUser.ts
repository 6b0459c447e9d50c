import { fieldsOf, numberOf } from '#/lib/readFields'
import type { ApiUser, Person } from '#/people/person'
import { toPersonCached } from '#/people/toPersonCached'

/** The person in a leaderboard's row; null if there is none. */
export const parseUser = (user: unknown): Person | null =>
  numberOf(fieldsOf(user).id) === null ? null : toPersonCached(user as unknown as ApiUser)
