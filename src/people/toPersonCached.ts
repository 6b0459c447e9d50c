import { type ApiUser, type Person, toPerson } from './person'

const known = new Map<number, { text: string; person: Person }>()

/** The same record for as long as nothing of somebody has changed, so that what shows them isn't drawn again at every refresh. */
export function toPersonCached(user: ApiUser | null | undefined): Person | null {
  if (!user) return null
  const text = JSON.stringify(user)
  const cached = known.get(user.id)
  if (cached?.text === text) return cached.person
  const person = toPerson(user)
  known.set(user.id, { text, person })
  return person
}
