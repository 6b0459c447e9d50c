import type { TextKey } from '#/core/i18n/translate'
import type { InviteProgress } from './inviteStore'

/** The conditions for a new user, from their progress. */
export const conditionsOf = (progress: InviteProgress): string[] => Object.keys(progress.met ?? { profile: 0, level: 0 })

export function unmetConditions({ met, profile, level, need }: InviteProgress): string[] {
  if (met) return Object.keys(met).filter((key) => !met[key])
  return [...(profile ? [] : ['profile']), ...(level < need ? ['level'] : [])]
}

const RULES: Record<string, TextKey> = {
  profile: 'invite.rules.cond.profile',
  photo: 'invite.rules.cond.photo',
  email: 'invite.rules.cond.email',
  level: 'invite.rules.cond.level',
}
/** The text of a condition; undefined if this version of the app doesn't know it. */
export const ruleText = (key: string): TextKey | undefined => RULES[key]

const NEEDS: Record<string, TextKey> = {
  profile: 'invite.mine.need.profile',
  photo: 'invite.mine.need.photo',
  email: 'invite.mine.need.email',
  level: 'invite.mine.need.level',
}
/** The text of a missing condition; undefined if this version of the app doesn't know it. */
export const needText = (key: string): TextKey | undefined => NEEDS[key]
