import { type Profile, useProfileStore } from '#/people/profileStore'
import { isBlockedText } from '#/ui/rules/checkWords'

const CHECKED = ['name', 'bio'] as const

/** Which texts of a profile break the rules. They are never sent. */
export const blockedTexts = (profile: Pick<Profile, 'name' | 'bio'>) => CHECKED.filter((field) => isBlockedText(profile[field], field))

/** Puts the texts that the server has in place of blocked ones, so that the own profile shows what others see. */
export function dropBlockedTexts(): void {
  const profile = useProfileStore.getState()
  const { fields } = profile.synced
  useProfileStore.setState(Object.fromEntries(blockedTexts(profile).map((field) => [field, fields[field] ?? ''])))
}
