/** The verification badge next to a name, which shows who vouches for the user. */
export type Seal = 'account' | 'admin' | 'good' | 'photo'
/** The badges of a profile. The one for a verified photo is shown only in lists. */
export type ProfileSeal = Exclude<Seal, 'photo'>

/** The server's flags of a user that matter for the badge. */
interface SealFlags {
  official?: unknown
  staff?: unknown
  good?: unknown
  photo_verified?: unknown
}

/** The most important badge that the flags allow, as profiles show it. */
export function profileSealOf(flags: SealFlags | null | undefined): ProfileSeal | null {
  if (flags?.official) return 'account'
  if (flags?.staff) return 'admin'
  return flags?.good ? 'good' : null
}

/** The same for lists of users. */
export const sealOf = (flags: SealFlags | null | undefined): Seal | null => profileSealOf(flags) ?? (flags?.photo_verified ? 'photo' : null)
