/** The one mark beside a name that says who vouches for the person. */
export type Seal = 'account' | 'admin' | 'good' | 'photo'

/** The server's flags of a person, as far as seals go. */
interface SealFlags {
  official?: unknown
  staff?: unknown
  good?: unknown
  photo_verified?: unknown
}

/** The weightiest seal that the flags allow. Profiles leave the checked photo out, which lists of people show. */
export function sealOf(flags: SealFlags | null | undefined, options: { withPhoto: false }): Exclude<Seal, 'photo'> | null
export function sealOf(flags: SealFlags | null | undefined, options?: { withPhoto?: boolean }): Seal | null
export function sealOf(flags: SealFlags | null | undefined, { withPhoto = true } = {}): Seal | null {
  if (!flags) return null
  if (flags.official) return 'account'
  if (flags.staff) return 'admin'
  if (flags.good) return 'good'
  return flags.photo_verified && withPhoto ? 'photo' : null
}
