import type { ApiUser, Person } from '#/account/person'
import { toPersonCached } from '#/games/platform/hub/people'
import { fieldsOf, numberOf } from '#/lib/readFields'

/** The person of a board's row; null when the row names nobody. */
export const readUser = (user: unknown): Person | null =>
  numberOf(fieldsOf(user).id) === null ? null : toPersonCached(user as unknown as ApiUser)
