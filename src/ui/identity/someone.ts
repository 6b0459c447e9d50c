import type { Bilingual, Locale } from '#/ui/i18n/locale'
import { pick } from '#/ui/i18n/translate'
import type { Seal } from '#/ui/rules/seal'
import type { StyleLook } from '#/ui/rules/styleCatalogue'

/** Whoever has a face and a name: a `Person`, or as little of one as is known. */
export interface Someone {
  name?: Bilingual | string | null
  photo?: string | null
  /** The first one counts, where there is no `photo`. */
  photos?: readonly string[]
  /** The drawn face that stands in for a photo. */
  fallback?: string | null
  gold?: boolean
  style?: StyleLook | null
  online?: boolean
  seal?: Seal | null
  photoVerified?: boolean
}

export const nameOf = ({ name }: Someone, locale: Locale): string => (typeof name === 'string' ? name : name ? pick(name, locale) : '')

export const photoOf = ({ photo, photos }: Someone): string | null => photo || photos?.[0] || null

export const sealOfPerson = ({ seal, photoVerified }: Someone): Seal | null => seal ?? (photoVerified ? 'photo' : null)
