import { isBlockedText } from '#/core/rules/checkWords'
import { isTooShort } from './profileFields'
import type { Profile } from './profileStore'

export const CHECKED = ['name', 'bio'] as const

/** Whether a text breaks the rules or is too short for a name. */
export const isUnfit = (text: string, field: (typeof CHECKED)[number]): boolean =>
  isBlockedText(text, field) || (field === 'name' && isTooShort(text))

/** The fields of a profile whose texts are never sent. */
export const blockedTexts = (profile: Pick<Profile, 'name' | 'bio'>) =>
  CHECKED.filter((field) => profile[field].trim() && isUnfit(profile[field], field))
