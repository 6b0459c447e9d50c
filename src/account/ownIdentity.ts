/*
 * Answers who the user is and how they look, by combining the session, the profile, the wallet and
 * the chosen style. Ids are compared in one place, `isOwn`, which the hooks and the plain function
 * `isMe` share. Name and picture each follow a chain of fallbacks, and `useMePerson` joins the
 * results into the same shape that other people have.
 */
import { useLocale } from '#/core/i18n/hooks'
import { translate } from '#/core/i18n/translate'
import { useShownText } from '#/core/net/writing/shownText'
import type { Seal } from '#/core/rules/seal'
import { useSessionStore } from '#/core/session/sessionStore'
import type { Identity } from '#/people/person'
import { useMyStyle } from '#/rewards/style/styleStore'
import { useWalletStore } from '#/rewards/walletStore'
import { avatarLook } from '#/ui/identity/avatars'
import { firstProfilePhoto, useProfileStore } from './profileStore'

/** The user's id in sample data. */
const SAMPLE_ME = -1

/**
 * The session keeps the id as a string. `Number(null)` is 0 and text that isn't a number gives
 * NaN, so both end as null; '42' becomes 42.
 */
const asId = (userId: string | null): number | null => {
  const id = Number(userId)
  return Number.isFinite(id) && id > 0 ? id : null
}
/**
 * The sample id counts as the user's own even when someone is signed in. The type check keeps a
 * null id from equalling a null `ownId`, which would turn an unknown person into the user.
 */
const isOwn = (id: unknown, ownId: number | null) => id === SAMPLE_ME || (typeof id === 'number' && id === ownId)

export const useMyUserId = (): number | null => useSessionStore(({ userId }) => asId(userId))
/**
 * Reads the session at the moment of the call, for code outside components; it doesn't cause a new
 * render when the user changes, as `useIsMe` does.
 */
export const isMe = (id: unknown): boolean => isOwn(id, asId(useSessionStore.getState().userId))
export function useIsMe(): (id: unknown) => boolean {
  const ownId = useMyUserId()
  return (id) => isOwn(id, ownId)
}

export function useMyName(): string {
  const locale = useLocale()
  const written = useProfileStore((profile) => profile.name)
  // Trimmed, so that a name of spaces only gives way to the username, and that to the translated
  // guest name.
  const name = useShownText('profile', 'name', written).trim()
  const username = useSessionStore((session) => session.username)
  return name || username || translate(locale, 'me.guest.name')
}

export const useMyAvatarArt = (form: Parameters<typeof avatarLook>[1] = 'card'): string | null =>
  avatarLook(
    useProfileStore((profile) => profile.avatar),
    form,
  ).src

/**
 * The first profile photo wins over the drawn avatar, which is also returned separately as the
 * `fallback`.
 */
export function useMyAvatar(): { src: string; fallback: string } {
  const photo = useProfileStore(firstProfilePhoto)
  const fallback = useMyAvatarArt() ?? ''
  return { src: photo ?? fallback, fallback }
}

/** The user's verification badge. */
export const useMySeal = (): Seal | null => useProfileStore(({ seal, verify }) => seal ?? (verify.state === 'verified' ? 'photo' : null))

/** Returns a function for the picture of anyone, including the user. */
export function useFaceOf(): (person: Pick<Identity, 'id' | 'photos' | 'fallback'>) => { src?: string; fallback?: string } {
  const ownAvatar = useMyAvatar()
  const me = useIsMe()
  return ({ id, photos, fallback }) => {
    // For the user, the photos passed in are ignored in favour of the profile's current picture,
    // so an older copy of the user in a list still shows the new one.
    const face = me(id) ? ownAvatar : { src: photos[0], fallback }
    return { src: face.src || undefined, fallback: face.fallback || undefined }
  }
}

/** It stays the same object until something changes. */
export function useMePerson(): Identity & { seal: Seal | null } {
  // Without a numeric id the user gets the sample id, which `isMe` recognises as well.
  const id = useMyUserId() ?? SAMPLE_ME
  const name = useMyName()
  const { src, fallback } = useMyAvatar()
  const gold = useWalletStore((wallet) => wallet.gold)
  const style = useMyStyle()
  const seal = useMySeal()
  return { id, name, photos: [src], fallback, gold, style, seal }
}
