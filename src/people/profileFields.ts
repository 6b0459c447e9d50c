import type { Profile } from './profileStore'

/** The profile's own fields, under the names of the server. One that has never had a value is missing. */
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

/** What the person has written, as it is sent. */
export function profileFields({ name, bio, interests, gender, birth }: Profile): ProfileFields {
  return {
    bio: bio.trim() || null,
    interests,
    ...(name.trim().length >= 2 && { name: name.trim() }),
    ...(gender && { gender: GENDERS[gender] }),
    ...(birth && { birth_date: isoDay(birth) }),
  }
}

/** What differs from the server's. */
export function unsentFields(own: ProfileFields, known: ProfileFields): Partial<ProfileFields> {
  const differs = ([name, value]: [string, unknown]) => JSON.stringify(value) !== JSON.stringify(known[name as keyof ProfileFields])
  return Object.fromEntries(Object.entries(own).filter(differs))
}
