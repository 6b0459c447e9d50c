import { isTooShort } from '#/people/profileFields'
import { type Profile, useProfileStore } from '#/people/profileStore'
import { isBlockedText } from '#/ui/rules/checkWords'

const CHECKED = ['name', 'bio'] as const

/** Whether a text breaks the rules or is too short for a name. */
export const isUnfit = (text: string, field: (typeof CHECKED)[number]): boolean =>
  isBlockedText(text, field) || (field === 'name' && isTooShort(text))

/** The fields of a profile whose texts are never sent. */
export const blockedTexts = (profile: Pick<Profile, 'name' | 'bio'>) =>
  CHECKED.filter((field) => profile[field].trim() && isUnfit(profile[field], field))

/** Replaces texts that can't be sent with the server's, so that the user's own profile shows what others see. */
export function dropBlockedTexts(): void {
  const profile = useProfileStore.getState()
  const { fields } = profile.synced
  const unfit = CHECKED.filter((field) => isUnfit(profile[field], field))
  if (unfit.length) useProfileStore.setState(Object.fromEntries(unfit.map((field) => [field, fields[field] ?? ''])))
}
