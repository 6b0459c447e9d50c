/** The verification badge next to a name, which shows who vouches for the user. */
export type Seal = 'account' | 'admin' | 'good' | 'photo'

/** The server's flags of a user that matter for the badge. */
interface SealFlags {
  official?: unknown
  staff?: unknown
  good?: unknown
  photo_verified?: unknown
}

/** The most important badge that the flags allow. Lists of users show the badge for a verified photo, but profiles don't. */
export function sealOf(flags: SealFlags | null | undefined, options: { withPhoto: false }): Exclude<Seal, 'photo'> | null
export function sealOf(flags: SealFlags | null | undefined, options?: { withPhoto?: boolean }): Seal | null
export function sealOf(flags: SealFlags | null | undefined, { withPhoto = true } = {}): Seal | null {
  if (!flags) return null
  if (flags.official) return 'account'
  if (flags.staff) return 'admin'
  if (flags.good) return 'good'
  return flags.photo_verified && withPhoto ? 'photo' : null
}
