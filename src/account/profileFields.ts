import { readName } from '#/people/readName'
import type { Gender, Profile } from './profileStore'

/** The profile's fields, under the server's names. A field that never had a value is missing. */
export interface ProfileFields {
  bio: string | null
  interests: string[]
  name?: string
  gender?: string
  birth_date?: string
}

const GENDERS = { woman: 'w', man: 'm', other: 'o' } as const
export const genderOf = (wire: string): Gender => (wire === 'w' ? 'woman' : wire === 'm' ? 'man' : 'other')

/** The server accepts no shorter names, and counts an emoji as one character. */
export const MIN_NAME_LENGTH = 2
export const isTooShort = (name: string): boolean => Array.from(readName(name) ?? '').length < MIN_NAME_LENGTH

export const isoDay = ({ y, m, d }: { y: number; m: number; d: number }): string =>
  [y, String(m).padStart(2, '0'), String(d).padStart(2, '0')].join('-')

/** The user's entries, in the form in which they are sent. */
export function profileFields({ name, bio, interests, gender, birth }: Profile): ProfileFields {
  return {
    bio: bio.trim() || null,
    interests,
    ...(!isTooShort(name) && { name: readName(name)! }),
    ...(gender && { gender: GENDERS[gender] }),
    ...(birth && { birth_date: isoDay(birth) }),
  }
}

/** The same fields, in the form in which the profile holds them. */
export function fromFields({ name = '', bio, interests, gender, birth_date }: ProfileFields) {
  const [y, m, d] = (birth_date ?? '').split('-').map(Number)
  return { name, bio: bio ?? '', interests, gender: gender ? genderOf(gender) : null, birth: y && m && d ? { y, m, d } : null }
}
