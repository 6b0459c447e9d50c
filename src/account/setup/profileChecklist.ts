import { hasProfilePhoto, type Profile, useProfileStore } from '#/people/profileStore'
import type { TextKey } from '#/ui/i18n/translate'
import { MIN_INTERESTS } from './setupSteps'

export interface ChecklistItem {
  id: 'name' | 'basics' | 'photo' | 'bio' | 'interests' | 'city' | 'selfie'
  done: boolean
  /** It is being reviewed. */
  pending?: boolean
  /** The screen where it is completed. */
  to: string
  title: TextKey
  /** For interests it contains `{n}`, the required number. */
  sub: TextKey
  cta: TextKey
}

export function profileChecklist(profile: Profile): ChecklistItem[] {
  const { name, birth, gender, photos, bio, interests, place, verify } = profile
  const item = (id: ChecklistItem['id'], step: string, done: boolean): ChecklistItem => ({
    id,
    done,
    to: `/setup?step=${step}`,
    title: `complete.${id}`,
    sub: `complete.${id}.sub`,
    cta: `complete.${id}.go`,
  })
  const selfie = { ...item('selfie', 'verify', verify.state === 'verified'), pending: verify.state === 'pending' }
  return [
    item('name', 'name', name.trim().length >= 2),
    item('basics', 'basics', birth !== null && gender !== null),
    item('photo', 'photo', photos.length > 0),
    item('bio', 'name&focus=bio', bio.trim() !== ''),
    item('interests', 'interests', interests.length >= MIN_INTERESTS),
    item('city', 'place', place.mode !== 'off'),
    hasProfilePhoto(profile) ? selfie : { ...selfie, to: '/setup?step=photo', sub: 'complete.selfie.needsPhoto', cta: 'complete.photo.go' },
  ]
}

/** The parts of a complete profile, always in this order. */
export const useProfileChecklist = (): ChecklistItem[] => profileChecklist(useProfileStore())
