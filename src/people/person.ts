import type { Counts } from '#/account/countsStore'
import { serverNow } from '#/core/clock/serverClock'
import { bilingual, writtenText } from '#/core/i18n/bilingual'
import type { Bilingual } from '#/core/i18n/locale'
import { type ProfileSeal, profileSealOf } from '#/core/rules/seal'
import type { StyleLook } from '#/core/rules/styleCatalogue'
import type { Branded } from '#/lib/branded'
import type { LngLat } from '#/lib/geo'
import { type Fields, listOf, numberOf, optionalList, readList, textOf } from '#/lib/readFields'
import { MINUTE } from '#/lib/time'
import { citySlug } from './citySlug'
import { interestById } from './interests'
import { readName } from './readName'

export type PersonId = Branded<'person'>

/** Who somebody is and how they look: all that their name and picture need. */
export interface Identity {
  id: PersonId
  name: string
  /** Never empty if it comes from the server. Without a photo it contains an empty string. */
  photos: string[]
  /** A drawn face, used if there is no photo. */
  fallback: string
  gold: boolean
  style?: StyleLook
}

/** Another person, as cards, chats, games and profiles show them. Fields that the samples lack are optional. */
export interface Person extends Identity {
  username?: string
  /** 0 if it isn't shown. */
  age: number
  /** Null if they don't state it. */
  gender: 'm' | 'w' | null
  photoVerified: boolean
  seal?: ProfileSeal
  /** Ids of the badges on their profile. */
  badges?: string[]
  /** A place for an advertisement instead of a person. */
  ad?: boolean
  starred?: boolean
  /** How well the two match, in percent. */
  match: number
  /** How often this person has visited the user's profile, and when last. */
  visit?: { n: number; at: number }
  city: Bilingual
  /** The city's id in the gazetteer. */
  cityId?: string
  area: Bilingual | null
  mutual: number
  mutualFaces: string[]
  /** Longitude and latitude. `placeM` is their accuracy in metres; 700 if it is missing. */
  at: LngLat | null
  placeM?: number
  placeSrc?: string
  /** The distance, if a screen has calculated it. */
  km?: number | null
  online: boolean
  counts?: Partial<Counts>
  lastSeenMin: number | null
  level?: number
  joinedAt?: number | null
  interests: Bilingual[]
  bio: string
  /** 0 if it is unknown. */
  heightCm: number
  education: string
  smokes: boolean
  languages: string[]
}

/** A person as the server sends them, on cards and in lists, chats and games. Any field except the id may be missing. */
export interface ApiUser {
  id: number
  name?: string | null
  username?: string
  age?: number | null
  gender?: string | null
  flags?: { photo_verified?: boolean; official?: boolean; staff?: boolean; good?: boolean } | null
  gold?: boolean
  style?: StyleLook | null
  badges?: string[]
  starred?: boolean
  match?: number | null
  visit?: { n: number; at: number } | null
  city?: { id: number; name: Bilingual } | null
  place?: { lng: number; lat: number; m?: number; src?: string } | null
  photos?: { url: string }[] | null
  avatar?: string | null
  online?: boolean
  counts?: Record<string, number> | null
  level?: number
  joined_at?: number | null
  interests?: string[] | null
  bio?: string | null
  last_seen_at?: number | null
  height_cm?: number | null
  education?: string | null
  smokes?: boolean | null
  languages?: string[] | null
}

const BLANK: Bilingual = { fa: '', en: '' }

function parsePhotos({ photos, avatar }: ApiUser): string[] {
  const urls = optionalList<{ url?: unknown }>(photos, 'object').flatMap(({ url }) => textOf(url) ?? [])
  return urls.length ? urls : [textOf(avatar) ?? '']
}

function parseCounts({ counts }: ApiUser): Person['counts'] {
  return counts ? { followers: 0, following: 0, posts: 0, ...counts } : undefined
}

function parseVisit({ visit }: ApiUser): Person['visit'] {
  const [n, at] = [numberOf(visit?.n), numberOf(visit?.at)]
  return n && at ? { n, at } : undefined
}

/** Converts a server record. */
export function toPerson(user: ApiUser): Person {
  const { flags, city, place } = user
  const [lng, lat] = [numberOf(place?.lng), numberOf(place?.lat)]
  const seenAt = numberOf(user.last_seen_at)
  return {
    id: user.id,
    name: readName(user.name) ?? textOf(user.username) ?? '',
    username: textOf(user.username) ?? undefined,
    age: numberOf(user.age) ?? 0,
    gender: user.gender === 'w' || user.gender === 'm' ? user.gender : null,
    photoVerified: flags?.photo_verified === true,
    seal: profileSealOf(flags) ?? undefined,
    gold: user.gold === true,
    style: user.style ?? undefined,
    badges: listOf<string>(user.badges, 'string') ?? undefined,
    starred: user.starred === true,
    match: numberOf(user.match) ?? 0,
    visit: parseVisit(user),
    city: city?.name ?? BLANK,
    cityId: citySlug(city?.id),
    area: null,
    mutual: 0,
    mutualFaces: [],
    at: lng !== null && lat !== null ? [lng, lat] : null,
    placeM: place?.m,
    placeSrc: place?.src,
    km: null,
    photos: parsePhotos(user),
    fallback: '',
    online: user.online === true,
    counts: parseCounts(user),
    level: numberOf(user.level) ?? undefined,
    joinedAt: numberOf(user.joined_at),
    interests: optionalList<string>(user.interests, 'string').map((id) => interestById(id)?.label ?? bilingual(id)),
    bio: textOf(user.bio) ?? '',
    lastSeenMin: seenAt === null ? null : Math.max(0, Math.round((serverNow() - seenAt) / MINUTE)),
    heightCm: numberOf(user.height_cm) ?? 0,
    education: textOf(user.education) ?? 'diploma',
    smokes: user.smokes === true,
    languages: optionalList<string>(user.languages, 'string'),
  }
}

/** The people in a server's list. Invalid entries are left out. Throws if it isn't a list. */
export const toPeople = (list: unknown): Person[] => readList(list, parsePerson)

/** Null if the record has no id. */
export const parsePerson = (user: Fields): Person | null => (numberOf(user.id) === null ? null : toPerson(user as unknown as ApiUser))

/** Reads a person who was stored on this phone. */
export const storedPerson = (person: Person): Person => ({ ...person, name: writtenText(person.name), bio: writtenText(person.bio) })
export const storedPeople = (list: unknown): Person[] => optionalList<Person>(list, 'object').map(storedPerson)

/** A placeholder, for the layout of a card without a person. */
export const EMPTY_PERSON: Person = {
  id: -1,
  name: '',
  age: 0,
  gender: 'w',
  photoVerified: false,
  gold: false,
  match: 0,
  city: BLANK,
  cityId: '',
  area: null,
  mutual: 0,
  mutualFaces: [],
  at: null,
  photos: [],
  fallback: '',
  online: false,
  interests: [],
  bio: '',
  lastSeenMin: 0,
  heightCm: 0,
  education: 'diploma',
  smokes: false,
  languages: [],
}
