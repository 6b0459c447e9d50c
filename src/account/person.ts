import type { Bilingual, Locale } from '#/ui/i18n/locale'
import { pick } from '#/ui/i18n/translate'
import type { StyleLook } from '#/ui/rules/styleCatalogue'
import type { Counts } from './countsStore'
import type { SealId } from './profileStore'

/** Another person, as cards, chats, games and profiles draw them. What samples and the person's own record lack is optional. */
export interface Person {
  id: number
  name: Bilingual
  username?: string
  age: number
  gender: 'm' | 'w'
  photoVerified: boolean
  seal?: SealId
  gold: boolean
  style?: StyleLook
  /** The ids of the badges that their profile shows. */
  badges?: string[]
  /** Not a person but the place of an advertisement. */
  ad?: boolean
  starred?: boolean
  /** How well the two fit, in percent. */
  match: number
  /** How often this person has looked at the own profile, and when last. */
  visit?: { n: number; at: number }
  city: Bilingual
  /** The city's id in the gazetteer. */
  cityId?: string
  area: Bilingual | null
  mutual: number
  mutualFaces: string[]
  /** Longitude and latitude, true to so many metres. */
  at: [number, number] | null
  placeM?: number
  photos: string[]
  /** A drawn face for when there is no photo. */
  fallback: string
  online: boolean
  counts?: Partial<Counts>
  lastSeenMin: number | null
  level?: number
  joinedAt?: number | null
  interests: Bilingual[]
  bio: Bilingual
  heightCm: number
  education: string
  smokes: boolean
  languages: string[]
}

/** Longitude and latitude from which distances count while the person's own place is not used. */
export const DEMO_ORIGIN: [number, number] = [51.6672, 32.6448]

/** The first faces of a list, for a stack of them. */
export const demoFaces = (people: readonly Person[], locale: Locale, most = 4) =>
  people.slice(0, most).map(({ photos, name, fallback }) => ({ src: photos[0], name: pick(name, locale), avatar: fallback }))
