import { create } from 'zustand'
import { serverNow } from '#/core/net/serverClock'
import { useSessionStore } from '#/core/net/sessionStore'
import { kept, onOwnerLeft } from '#/lib/keptStore'
import { flag, listed, maybe, number, oneOf, orNull, record, shaped, text } from '#/lib/shapes'
import type { Seal } from '#/ui/rules/seal'
import { type ProfileFields, profileFields } from './profileFields'

export type Gender = 'woman' | 'man' | 'other'
export type VerifyState = 'none' | 'pending' | 'verified' | 'retry' | 'rejected'
/** The seals of a profile; that of the checked photo shows only in lists. */
export type SealId = Exclude<Seal, 'photo'>

export interface Place {
  mode: 'off' | 'manual' | 'device'
  /** The gazetteer's id of a city chosen by hand. */
  cityId: string | null
}

/**
 * What the server has, as far as this phone knows. What differs from it was changed here and is still to be sent: that outlives a restart,
 * and no answer of the server undoes it.
 */
export interface Synced {
  fields: ProfileFields
  place: Place
  /** The acceptance of the terms that was told last. */
  consentAt: number | null
  /** Pictures that the person took away, until the server has deleted them. */
  removed: string[]
  /** The pictures were put into another order here. */
  arranged: boolean
  /** Pictures that a guest has brought from the account before. This one doesn't have them yet. */
  brought: string[]
}

export interface Profile {
  name: string
  bio: string
  birth: { y: number; m: number; d: number } | null
  gender: Gender | null
  /** In display order: a server address, or a `data:` one until it is sent. The first is the profile picture. */
  photos: string[]
  avatar: string | null
  interests: string[]
  place: Place
  verify: { state: VerifyState; at: number | null; reason: string | null }
  seal: SealId | null
  consent: { version: string; at: number } | null
  /** Where the setup stands; `review` once it is accepted. */
  step: string
  done: boolean
  /** The account that this profile belongs to. */
  forUser: string | null
  synced: Synced
}

interface ProfileState extends Profile {
  setName: (name: string) => void
  setBio: (bio: string) => void
  setBirth: (birth: Profile['birth']) => void
  setGender: (gender: Gender | null) => void
  setAvatar: (avatar: string | null) => void
  setPlace: (place: Place) => void
  setStep: (step: string) => void
  setPhotoAt: (index: number, photo: string | null, gold: boolean) => void
  movePhoto: (from: number, to: number) => void
  toggleInterest: (id: string) => void
  setVerify: (state: VerifyState, reason?: string | null) => void
  acceptTerms: () => void
  /** Accepts the terms and ends the setup. */
  accept: () => void
  reset: () => void
}

export const TERMS_VERSION = '1.0'
export const MAX_INTERESTS = 8
/** How many pictures one may have. */
export const slotsFor = (gold: boolean) => (gold ? 3 : 1)

const EMPTY: Profile = {
  name: '',
  bio: '',
  birth: null,
  gender: null,
  photos: [],
  avatar: null,
  interests: [],
  place: { mode: 'off', cityId: null },
  verify: { state: 'none', at: null, reason: null },
  seal: null,
  consent: null,
  step: 'intro',
  done: false,
  forUser: null,
  synced: {
    fields: { bio: null, interests: [] },
    place: { mode: 'off', cityId: null },
    consentAt: null,
    removed: [],
    arranged: false,
    brought: [],
  },
}

/** Who has accepted an older version accepts this one anew. */
const consentOf = ({ consent }: Profile) => (consent?.version === TERMS_VERSION ? consent : { version: TERMS_VERSION, at: serverNow() })

function placePhoto(photos: string[], index: number, photo: string | null, gold: boolean): string[] {
  if (photo === null) return photos.filter((_, k) => k !== index)
  if (index < photos.length) return photos.map((old, k) => (k === index ? photo : old))
  return photos.length >= slotsFor(gold) ? photos : [...photos, photo]
}

/** The account doesn't have it yet. */
export const isUnsentPhoto = (photo: string): boolean =>
  photo.startsWith('data:') || useProfileStore.getState().synced.brought.includes(photo)

function withPhotos({ photos: before, synced }: Profile, photos: string[], arranged = false): Partial<Profile> {
  const taken = before.filter((photo) => !photos.includes(photo) && !isUnsentPhoto(photo))
  return { photos, synced: { ...synced, removed: [...synced.removed, ...taken], arranged: synced.arranged || arranged } }
}

/** Older entries held one picture in `photo`, which could also be a built-in avatar or a drawn stand-in. */
function migrate(stored: Record<string, unknown>, version: number): Partial<Profile> {
  const { photo, ...rest } = stored
  let picture = typeof photo === 'string' ? photo : ''
  const profile: Partial<Profile> = version < 2 ? {} : rest
  if (picture.startsWith('kv:av:')) profile.avatar = picture.slice(6)
  if (/^(kv:av:|data:image\/svg\+xml)/.test(picture)) picture = ''
  const found: Profile = { ...EMPTY, ...profile, photos: picture ? [picture] : (profile.photos ?? []) }
  // Nobody noted then what was sent. It nearly always was.
  const { place, consent } = found
  return { ...found, synced: { ...EMPTY.synced, fields: profileFields(found), place, consentAt: consent?.at ?? null } }
}

const where = record({ mode: oneOf(['off', 'manual', 'device']), cityId: orNull(text) })
const readProfile = shaped({
  birth: orNull(record({ y: number, m: number, d: number })),
  gender: orNull(oneOf(['woman', 'man', 'other'])),
  photos: listed(text),
  avatar: orNull(text),
  interests: listed(text),
  place: where,
  verify: record({ state: oneOf(['none', 'pending', 'verified', 'retry', 'rejected']), at: orNull(number), reason: orNull(text) }),
  seal: orNull(oneOf(['account', 'admin', 'good'])),
  consent: orNull(record({ version: text, at: number })),
  forUser: orNull(text),
  synced: record({
    fields: record({ bio: orNull(text), interests: listed(text), name: maybe(text), gender: maybe(text), birth_date: maybe(text) }),
    place: where,
    consentAt: orNull(number),
    removed: listed(text),
    arranged: flag,
    brought: listed(text),
  }),
})

/** The person's own profile while it is edited on this phone. */
export const useProfileStore = create<ProfileState>()(
  kept(
    (set) => ({
      ...EMPTY,
      setName: (name) => set({ name }),
      setBio: (bio) => set({ bio }),
      setBirth: (birth) => set({ birth }),
      setGender: (gender) => set({ gender }),
      setAvatar: (avatar) => set({ avatar }),
      setPlace: (place) => set({ place }),
      setStep: (step) => set({ step }),
      setPhotoAt: (index, photo, gold) =>
        set((profile) => {
          const { photos } = profile
          return withPhotos(profile, placePhoto(photos, index, photo, gold), photo !== null && index < photos.length)
        }),
      movePhoto: (from, to) =>
        set((profile) => {
          const { photos } = profile
          const moved = photos[from]
          if (moved === undefined || photos[to] === undefined || from === to) return {}
          const others = photos.filter((_, k) => k !== from)
          return withPhotos(profile, [...others.slice(0, to), moved, ...others.slice(to)], true)
        }),
      toggleInterest: (id) =>
        set(({ interests }) => {
          if (interests.includes(id)) return { interests: interests.filter((other) => other !== id) }
          return interests.length < MAX_INTERESTS ? { interests: [...interests, id] } : {}
        }),
      setVerify: (state, reason = null) => set({ verify: { state, at: serverNow(), reason } }),
      acceptTerms: () => set((profile) => ({ consent: consentOf(profile) })),
      accept: () => set((profile) => ({ consent: consentOf(profile), done: true, step: 'review' })),
      reset: () => set(EMPTY),
    }),
    { name: 'kv.profile', version: 5, migrate, read: readProfile },
  ),
)

// A guest's profile in the account that they have just made: all of it is still to be told there.
onOwnerLeft(() => {
  const { photos } = useProfileStore.getState()
  useProfileStore.setState({ forUser: null, synced: { ...EMPTY.synced, brought: photos } })
})

// By these the phone greets the person after they have signed out. Who has just come had neither a name nor a face when they came in.
useProfileStore.subscribe(({ forUser, name, photos }) => {
  const { known, userId, guestAt, remember } = useSessionStore.getState()
  // A guest's phone remembers the account before.
  if (!known || guestAt !== null || forUser === null || forUser !== userId) return
  const now = { name: name.trim() || known.name, photo: photos.find((photo) => !isUnsentPhoto(photo)) ?? known.photo }
  if (now.name !== known.name || now.photo !== known.photo) remember({ ...known, ...now })
})

export const hasProfilePhoto = ({ photos, avatar }: Profile): boolean => photos.length > 0 || !!avatar
export const firstProfilePhoto = ({ photos }: Profile): string | null => photos[0] ?? null
export const photoSlots = (photos: readonly string[], gold: boolean): string[] => photos.slice(0, slotsFor(gold))
