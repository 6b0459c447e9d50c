import type { Profile } from './profileStore'

/** The profile's fields, under the server's names. A field that never had a value is missing. */
export interface ProfileFields {
  bio: string | null
  interests: string[]
  name?: string
  gender?: string
  birth_date?: string
}

const GENDERS = { woman: 'w', man: 'm', other: 'o' } as const

export const isoDay = ({ y, m, d }: { y: number; m: number; d: number }): string =>
  [y, String(m).padStart(2, '0'), String(d).padStart(2, '0')].join('-')

/** The user's entries, in the form in which they are sent. */
export function profileFields({ name, bio, interests, gender, birth }: Profile): ProfileFields {
  return {
    bio: bio.trim() || null,
    interests,
    ...(name.trim().length >= 2 && { name: name.trim() }),
    ...(gender && { gender: GENDERS[gender] }),
    ...(birth && { birth_date: isoDay(birth) }),
  }
}

/** The fields that differ from the server's. */
export function unsentFields(own: ProfileFields, known: ProfileFields): Partial<ProfileFields> {
  const differs = ([name, value]: [string, unknown]) => JSON.stringify(value) !== JSON.stringify(known[name as keyof ProfileFields])
  return Object.fromEntries(Object.entries(own).filter(differs))
}
