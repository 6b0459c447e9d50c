import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import type { ProfileSeal } from '#/core/rules/seal'
import { useSessionStore } from '#/core/session/sessionStore'
import { onUserLeft, persisted } from '#/core/storage/persistedStore'
import { fieldsOf, optionalList } from '#/lib/readFields'
import { array, fields, nullable, number, object, oneOf, string } from '#/lib/schema'
import { convertSlots, isVisible, newSlot, type PhotoSlot, readSlots, removeSlot, replaceSlot, slotsOf } from './photoSlots'

export type Gender = 'woman' | 'man' | 'other'
export type VerifyState = 'none' | 'pending' | 'verified' | 'retry' | 'rejected'

export interface Place {
  mode: 'off' | 'manual' | 'device'
  /** The gazetteer's id of the city that the user has chosen. */
  cityId: string | null
}

export interface Profile {
  name: string
  bio: string
  birth: { y: number; m: number; d: number } | null
  gender: Gender | null
  /** The user's photos in display order. The first one is the profile picture. */
  slots: PhotoSlot[]
  /** The pictures of the visible slots. They aren't stored. */
  photos: string[]
  /** The user has changed the order of the photos, and the server still has to receive it. */
  arranged: boolean
  avatar: string | null
  interests: string[]
  place: Place
  verify: { state: VerifyState; at: number | null; reason: string | null }
  seal: ProfileSeal | null
  consent: { version: string; at: number } | null
  /** The current step of the setup; `review` once it is accepted. */
  step: string
  done: boolean
  /** The account that this profile belongs to. */
  forUser: string | null
}

interface ProfileState extends Profile {
  setName: (name: string) => void
  setBio: (bio: string) => void
  setBirth: (birth: Profile['birth']) => void
  setGender: (gender: Gender | null) => void
  setAvatar: (avatar: string | null) => void
  setPlace: (place: Place) => void
  /**
   * Replaces the photo at this place, or adds one at the end if there is none and the user has room for it. Null removes the photo. Does nothing
   * if the picture is already there.
   */
  setPhotoAt: (index: number, picture: string | null, gold: boolean) => void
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
/** Whether this version is no older. A newer app may have newer terms, perhaps on another phone. */
export const isCurrentTerms = (version: string | null | undefined): boolean =>
  !!version && version.localeCompare(TERMS_VERSION, 'en', { numeric: true }) >= 0
export const MAX_INTERESTS = 8
/** How many pictures a user may have. */
export const slotsFor = (gold: boolean) => (gold ? 3 : 1)
/** What happens to another photo. Without Gold, it replaces the only one. After the end of Gold there may be more, and then there is no room. */
export function roomForPhoto({ photos }: Pick<Profile, 'photos'>, gold: boolean): 'free' | 'replaces' | 'full' {
  if (photos.length < slotsFor(gold)) return 'free'
  return !gold && photos.length === 1 ? 'replaces' : 'full'
}

const EMPTY: Profile = {
  name: '',
  bio: '',
  birth: null,
  gender: null,
  photos: [],
  slots: [],
  arranged: false,
  avatar: null,
  interests: [],
  place: { mode: 'off', cityId: null },
  verify: { state: 'none', at: null, reason: null },
  seal: null,
  consent: null,
  step: 'intro',
  done: false,
  forUser: null,
}

/** If the user has accepted an older version, this records a new acceptance. */
const consentOf = ({ consent }: Profile) => (consent?.version === TERMS_VERSION ? consent : { version: TERMS_VERSION, at: serverNow() })

/** All changes of the photos go through this, because `photos` follows from the slots. */
export const withSlots = (slots: PhotoSlot[]): Pick<Profile, 'slots' | 'photos'> => ({
  slots,
  photos: slots.filter(isVisible).map(({ picture }) => picture),
})

/** Older versions stored one picture in `photo`, which could also be a built-in avatar or a drawn placeholder. */
function migrate(stored: Record<string, unknown>, version: number): Partial<Profile> {
  const { photo, synced, ...rest } = stored
  let picture = typeof photo === 'string' ? photo : ''
  const profile: Partial<Profile> = version < 2 ? {} : rest
  if (picture.startsWith('kv:av:')) profile.avatar = picture.slice(6)
  if (/^(kv:av:|data:image\/svg\+xml)/.test(picture)) picture = ''
  const slots = convertSlots(picture ? [picture] : optionalList<string>(profile.photos, 'string'), synced)
  return { ...EMPTY, ...profile, slots, arranged: fieldsOf(synced).arranged === true }
}

const where = object({ mode: oneOf(['off', 'manual', 'device']), cityId: nullable(string) })
const readFields = fields({
  birth: nullable(object({ y: number, m: number, d: number })),
  gender: nullable(oneOf(['woman', 'man', 'other'])),
  slots: readSlots,
  avatar: nullable(string),
  interests: array(string),
  place: where,
  verify: object({ state: oneOf(['none', 'pending', 'verified', 'retry', 'rejected']), at: nullable(number), reason: nullable(string) }),
  seal: nullable(oneOf(['account', 'admin', 'good'])),
  consent: nullable(object({ version: string, at: number })),
  forUser: nullable(string),
})
const readProfile = (stored: Record<string, unknown>) => {
  const profile = readFields(stored)
  return { ...profile, ...withSlots(profile.slots ?? []) }
}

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
      setPhotoAt: (index, picture, gold) =>
        set(({ photos, slots, arranged }) => {
          const old = slots.filter(isVisible)[index]
          if (!old && (!picture || photos.length >= slotsFor(gold))) return {}
          if (!picture) {
            // A replaced photo is still on the server until the new one has arrived. Without the new one, it returns.
            const hasOtherUpload = slots.some((slot) => slot !== old && slot.state === 'uploading')
            const returns = (slot: PhotoSlot, place: number) => slot.state === 'replaced' && (slots[place + 1] === old || !hasOtherUpload)
            return withSlots(
              slots.flatMap((slot, place) => (slot === old ? removeSlot(slot) : returns(slot, place) ? slotsOf([slot.picture]) : slot)),
            )
          }
          if (photos.includes(picture)) return {}
          const others = slots.flatMap((slot) => (slot === old ? [...replaceSlot(slot), newSlot(picture)] : slot))
          if (!old) return withSlots([...slots, newSlot(picture)])
          // The server adds the new photo at the end.
          return { ...withSlots(others), arranged: arranged || index < photos.length - 1 }
        }),
      movePhoto: (from, to) =>
        set(({ slots }) => {
          const { [from]: moved, [to]: target } = slots.filter(isVisible)
          if (!moved || !target || from === to) return {}
          const others = slots.filter((slot) => slot !== moved)
          const place = slots.indexOf(target)
          return { ...withSlots([...others.slice(0, place), moved, ...others.slice(place)]), arranged: true }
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
    { name: 'kv.profile', scope: 'user', version: 6, migrate, partialize: ({ photos, ...profile }) => profile, read: readProfile },
  ),
)

// A guest has just created an account, which still has to receive their whole profile.
onUserLeft(() => {
  const { photos } = useProfileStore.getState()
  useProfileStore.setState({ forUser: null, ...withSlots(photos.map(newSlot)), arranged: false })
})

// After a sign-out, the phone greets the user with this name and picture. New users had neither when they signed in.
useProfileStore.subscribe(({ forUser, name, photos, slots }) => {
  const { known, userId, guestAt, remember } = useSessionStore.getState()
  // While a guest is using the phone, it remembers the previous account.
  if (!known || guestAt !== null || forUser === null || forUser !== userId) return
  // A new photo can be shown there only after it was sent. Until then, the previous one stays.
  const photo = slots.find(({ state }) => state === 'sent')?.picture ?? (photos.length ? known.photo : null)
  const now = { name: name.trim() || known.name, photo }
  if (now.name !== known.name || now.photo !== known.photo) remember({ ...known, ...now })
})

export const hasProfilePhoto = ({ photos, avatar }: Profile): boolean => photos.length > 0 || !!avatar
export const firstProfilePhoto = ({ photos }: Profile): string | null => photos[0] ?? null
export const photoSlots = (photos: readonly string[], gold: boolean): string[] => photos.slice(0, slotsFor(gold))
