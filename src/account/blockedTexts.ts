import { type Profile, useProfileStore } from '#/people/profileStore'
import { isBlockedText } from '#/ui/rules/checkWords'

const CHECKED = ['name', 'bio'] as const

/** The fields of a profile whose texts break the rules. These texts are never sent. */
export const blockedTexts = (profile: Pick<Profile, 'name' | 'bio'>) => CHECKED.filter((field) => isBlockedText(profile[field], field))

/** Replaces blocked texts with the server's, so that the user's own profile shows what others see. */
export function dropBlockedTexts(): void {
  const profile = useProfileStore.getState()
  const { fields } = profile.synced
  useProfileStore.setState(Object.fromEntries(blockedTexts(profile).map((field) => [field, fields[field] ?? ''])))
}
