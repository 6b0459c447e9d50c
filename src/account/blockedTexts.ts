import { blockingHits, checkWords, isBlockedText } from '#/core/rules/checkWords'
import { isTooShort } from './profileFields'
import type { Profile } from './profileStore'

export const CHECKED = ['name', 'bio'] as const

/** Whether a text breaks the rules or is too short for a name. */
export const isUnfit = (text: string, field: (typeof CHECKED)[number]): boolean =>
  isBlockedText(text, field) || (field === 'name' && isTooShort(text))

/** The text without the words that break the rules. Null if nothing is left that can be sent. */
export function allowedPart(text: string, field: (typeof CHECKED)[number]): string | null {
  const [hit] = blockingHits(checkWords(text, field), field)
  if (!hit) return text && !isUnfit(text, field) ? text : null
  // The finding may be only a part of its word.
  const before = text.slice(0, hit.start).replace(/\s*\S*$/, '')
  return allowedPart((before + text.slice(hit.end).replace(/^\S+/, '')).trim(), field)
}

/** The fields of a profile whose texts are never sent. */
export const blockedTexts = (profile: Pick<Profile, 'name' | 'bio'>) =>
  CHECKED.filter((field) => profile[field].trim() && isUnfit(profile[field], field))
