import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import type { Seal } from '#/core/rules/seal'
import { useSessionStore } from '#/core/session/sessionStore'
import { onUserLeft, persisted } from '#/core/storage/persistedStore'
import { fnv1a } from '#/lib/fnv1a'
import { isMap } from '#/lib/readFields'
import { array, boolean, fields, nullable, number, object, oneOf, record, string } from '#/lib/schema'

export type Gender = 'woman' | 'man' | 'other'
export type VerifyState = 'none' | 'pending' | 'verified' | 'retry' | 'rejected'
/** The seals of a profile. The one for a verified photo is shown only in lists. */
export type SealId = Exclude<Seal, 'photo'>

export interface Place {
  mode: 'off' | 'manual' | 'device'
  /** The gazetteer's id of the city that the user has chosen. */
  cityId: string | null
}

/** The sync state of the photos. `account/profileValues` syncs the other fields. */
export interface Synced {
  /** Pictures that the user has removed, until the server has deleted them. */
  removed: string[]
  /** The `pictureKey` of the new picture that replaces a removed one, which stays on the server until the new one has arrived. */
  replaced: Record<string, string>
  /** The user has changed the order of the pictures. */
  arranged: boolean
  /** Pictures that a guest has brought from their previous account. The current account doesn't have them yet. */
  brought: string[]
}

export interface Profile {
  name: string
  bio: string
  birth: { y: number; m: number; d: number } | null
  gender: Gender | null
  /** In display order: URLs of the server, or `data:` URLs of unsent pictures. The first one is the profile picture. */
  photos: string[]
  avatar: string | null
  interests: string[]
  place: Place
  verify: { state: VerifyState; at: number | null; reason: string | null }
  seal: SealId | null
  consent: { version: string; at: number } | null
  /** The current step of the setup; `review` once it is accepted. */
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
  /** Accepts the terms and completes the setup. */
  accept: () => void
  reset: () => void
}

/** The version of the legal documents that users accept. After a change, all users must accept them again. */
export const TERMS_VERSION = '1.0'
export const MAX_INTERESTS = 8
/** How many pictures a user may have. */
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
    removed: [],
    replaced: {},
    arranged: false,
    brought: [],
  },
}

/** If the user has accepted an older version, this records a new acceptance. */
const consentOf = ({ consent }: Profile) => (consent?.version === TERMS_VERSION ? consent : { version: TERMS_VERSION, at: serverNow() })

function placePhoto(photos: string[], index: number, photo: string | null, gold: boolean): string[] {
  if (photo === null) return photos.filter((_, k) => k !== index)
  if (index < photos.length) return photos.map((old, k) => (k === index ? photo : old))
  return photos.length >= slotsFor(gold) ? photos : [...photos, photo]
}

/** Whether the account doesn't have the picture yet. */
export const isUnsentPhoto = (photo: string): boolean =>
  photo.startsWith('data:') || useProfileStore.getState().synced.brought.includes(photo)

/** A short key for a picture, whose `data:` URL is long. */
export const pictureKey = (picture: string): string => String(fnv1a(picture))

function withPhotos({ photos: before, synced }: Profile, photos: string[], arranged = false): Partial<Profile> {
  const gone = before.filter((photo) => !photos.includes(photo))
  const removed = [...synced.removed, ...gone.filter((photo) => !isUnsentPhoto(photo))]
  const fresh = arranged && photos.find((photo) => !before.includes(photo))
  const goneKeys = gone.map(pictureKey)
  const replaced = removed.map((photo) => {
    const key = synced.replaced[photo] ?? ''
    // The new picture may also replace one that was still waiting to replace this one.
    return [photo, fresh && (gone.includes(photo) || goneKeys.includes(key)) ? pictureKey(fresh) : key]
  })
  return { photos, synced: { ...synced, removed, replaced: Object.fromEntries(replaced), arranged: synced.arranged || arranged } }
}

/** Older versions stored one picture in `photo`, which could also be a built-in avatar or a drawn placeholder. */
function migrate(stored: Record<string, unknown>, version: number): Partial<Profile> {
  const { photo, ...rest } = stored
  let picture = typeof photo === 'string' ? photo : ''
  const profile: Partial<Profile> = version < 2 ? {} : rest
  if (picture.startsWith('kv:av:')) profile.avatar = picture.slice(6)
  if (/^(kv:av:|data:image\/svg\+xml)/.test(picture)) picture = ''
  // Older versions didn't store what had been sent. Nearly always it was everything.
  return { ...EMPTY, ...profile, photos: picture ? [picture] : (profile.photos ?? []), synced: EMPTY.synced }
}

const where = object({ mode: oneOf(['off', 'manual', 'device']), cityId: nullable(string) })
const readProfile = fields({
  birth: nullable(object({ y: number, m: number, d: number })),
  gender: nullable(oneOf(['woman', 'man', 'other'])),
  photos: array(string),
  avatar: nullable(string),
  interests: array(string),
  place: where,
  verify: object({ state: oneOf(['none', 'pending', 'verified', 'retry', 'rejected']), at: nullable(number), reason: nullable(string) }),
  seal: nullable(oneOf(['account', 'admin', 'good'])),
  consent: nullable(object({ version: string, at: number })),
  forUser: nullable(string),
  synced: object({
    removed: array(string),
    // Older entries lack it.
    replaced: (value) => record(string)(isMap(value) ? value : {}),
    arranged: boolean,
    brought: array(string),
  }),
})

/** The user's own profile, as edited on this phone. */
export const useProfileStore = create<ProfileState>()(
  persisted(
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
    { name: 'kv.profile', scope: 'user', version: 5, migrate, read: readProfile },
  ),
)

// A guest has just created an account, which still has to receive their whole profile.
onUserLeft(() => {
  const { photos } = useProfileStore.getState()
  useProfileStore.setState({ forUser: null, synced: { ...EMPTY.synced, brought: photos } })
})

// After a sign-out, the phone greets the user with this name and picture. New users had neither when they signed in.
useProfileStore.subscribe(({ forUser, name, photos }) => {
  const { known, userId, guestAt, remember } = useSessionStore.getState()
  // While a guest is using the phone, it remembers the previous account.
  if (!known || guestAt !== null || forUser === null || forUser !== userId) return
  // A new photo can be shown there only after it was sent. Until then, the previous one stays.
  const photo = photos.find((one) => !isUnsentPhoto(one)) ?? (photos.length ? known.photo : null)
  const now = { name: name.trim() || known.name, photo }
  if (now.name !== known.name || now.photo !== known.photo) remember({ ...known, ...now })
})

export const hasProfilePhoto = ({ photos, avatar }: Profile): boolean => photos.length > 0 || !!avatar
export const firstProfilePhoto = ({ photos }: Profile): string | null => photos[0] ?? null
export const photoSlots = (photos: readonly string[], gold: boolean): string[] => photos.slice(0, slotsFor(gold))
