import type { Seal } from '#/core/rules/seal'
import type { StyleLook } from '#/core/rules/styleCatalogue'

/** Anyone with a picture and a name: a `Person`, or the known parts of one. */
export interface Someone {
  name?: string | null
  photo?: string | null
  /** Without `photo`, the first one is used. */
  photos?: readonly string[]
  /** The drawn avatar of people without a photo. */
  fallback?: string | null
  gold?: boolean
  style?: StyleLook | null
  online?: boolean
  seal?: Seal | null
  photoVerified?: boolean
}

export const photoOf = ({ photo, photos }: Someone): string | null => photo || photos?.[0] || null

export const sealOfPerson = ({ seal, photoVerified }: Someone): Seal | null => seal ?? (photoVerified ? 'photo' : null)
