import { type ApiUser, type Person, toPerson } from './person'

const known = new Map<number, { text: string; person: Person }>()

/** Returns the same object until the record changes, so that components don't render again after every refresh. */
export function toPersonCached(user: ApiUser | null | undefined): Person | null {
  if (!user) return null
  const text = JSON.stringify(user)
  const cached = known.get(user.id)
  if (cached?.text === text) return cached.person
  const person = toPerson(user)
  known.set(user.id, { text, person })
  return person
}
