import { isBlockedText } from '#/core/rules/checkWords'
import { normalizeForWords } from '#/core/rules/normalizeForWords'
import { isTooShort } from './profileFields'
import type { Profile } from './profileStore'

export const CHECKED = ['name', 'bio'] as const

/** Only whole words, because «ملکی ورامینی» contains the same letters. */
const OWN_NAMES = /(^| )(kivora|کیورا)( |$)|^(support|پشتیبانی)$/
/** Whether others could take the name for that of the app or its support. */
export const isReservedName = (name: string): boolean => OWN_NAMES.test(normalizeForWords(name).text)

/** Whether a text breaks the rules, or is too short or reserved for a name. */
export const isUnfit = (text: string, field: (typeof CHECKED)[number]): boolean =>
  isBlockedText(text, field) || (field === 'name' && (isTooShort(text) || isReservedName(text)))

/** The fields of a profile whose texts are never sent. */
export const blockedTexts = (profile: Pick<Profile, 'name' | 'bio'>) =>
  CHECKED.filter((field) => profile[field].trim() && isUnfit(profile[field], field))
