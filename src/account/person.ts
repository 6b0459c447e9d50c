import type { Bilingual } from '#/ui/i18n/locale'

/** Another person, as cards, chats, games and profiles draw them. */
export interface Person {
  id: number
  name: Bilingual
  age: number
  gold: boolean
  photos: string[]
  /** A drawn face for when there is no photo. */
  fallback: string
  photoVerified: boolean
  /** How well the two fit, in percent. */
  match: number
  gender: 'm' | 'w'
  city: Bilingual
  area: Bilingual | null
  mutual: number
  mutualFaces: string[]
  /** Longitude and latitude. */
  at: [number, number] | null
  online: boolean
  interests: Bilingual[]
  bio: Bilingual
  lastSeenMin: number | null
  heightCm: number
  education: string
  smokes: boolean
  languages: string[]
}
