import { profileValues } from '#/account/profileValues'
import type { TextKey } from '#/core/i18n/translate'
import { isTooShort } from '../profileFields'
import { hasProfilePhoto, type Profile, useProfileStore } from '../profileStore'
import { MIN_INTERESTS } from './setupSteps'
import { useBirthRefused } from './useBirthRefused'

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

/** `refused`: fields whose values the server hasn't accepted. */
function profileChecklist(profile: Profile, refused: readonly string[]): ChecklistItem[] {
  const { name, birth, gender, photos, bio, interests, place, verify } = profile
  const isAccepted = (...fields: string[]) => !fields.some((field) => refused.includes(field))
  const createItem = (id: ChecklistItem['id'], step: string, done: boolean): ChecklistItem => ({
    id,
    done,
    to: `/setup?step=${step}`,
    title: `complete.${id}`,
    sub: `complete.${id}.sub`,
    cta: `complete.${id}.go`,
  })
  const selfie = { ...createItem('selfie', 'verify', verify.state === 'verified'), pending: verify.state === 'pending' }
  return [
    createItem('name', 'name', !isTooShort(name) && isAccepted('name')),
    createItem('basics', 'basics', birth !== null && gender !== null && isAccepted('birth_date', 'gender')),
    createItem('photo', 'photo', photos.length > 0),
    createItem('bio', 'name&focus=bio', bio.trim() !== '' && isAccepted('bio')),
    createItem('interests', 'interests', interests.length >= MIN_INTERESTS && isAccepted('interests')),
    createItem('city', 'place', place.mode !== 'off'),
    hasProfilePhoto(profile) ? selfie : { ...selfie, to: '/setup?step=photo', sub: 'complete.selfie.needsPhoto', cta: 'complete.photo.go' },
  ]
}

/** The parts of a complete profile, always in this order. */
export function useProfileChecklist(): ChecklistItem[] {
  const refused = profileValues.useRefused()
  return profileChecklist(useProfileStore(), useBirthRefused() ? [...refused, 'birth_date'] : refused)
}
