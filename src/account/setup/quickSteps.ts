import { blockedTexts } from '#/account/blockedTexts'
import type { QuickStartStep } from '#/account/quickStartStore'
import type { TextKey } from '#/core/i18n/translate'
import { hasProfilePhoto, type Profile } from '../profileStore'
import { MIN_INTERESTS } from './setupSteps'

interface QuickStep {
  cta: TextKey
  isComplete: (profile: Profile) => boolean
  /** The server's condition for the coins, if it is stricter than that of the button. */
  isRewarded?: (profile: Profile) => boolean
}

/** The main button of each first step, and the condition that enables it. */
export const QUICK_STEPS: Record<QuickStartStep, QuickStep> = {
  name: { cta: 'quick.cta.next', isComplete: (profile) => profile.name.trim() !== '' && !blockedTexts(profile).length },
  basics: { cta: 'quick.cta.next', isComplete: ({ birth, gender }) => birth !== null && gender !== null },
  photo: { cta: 'quick.cta.photoOk', isComplete: hasProfilePhoto, isRewarded: ({ photos }) => photos.length > 0 },
  interests: { cta: 'quick.cta.next', isComplete: ({ interests }) => interests.length >= MIN_INTERESTS },
  place: { cta: 'quick.cta.done', isComplete: ({ place }) => place.mode !== 'off' },
}
