import type { QuickStartStep } from '#/account/quickStartStore'
import { hasProfilePhoto, type Profile } from '#/people/profileStore'
import type { TextKey } from '#/ui/i18n/translate'
import { MIN_INTERESTS } from './setupSteps'

interface QuickStep {
  cta: TextKey
  ready: (profile: Profile) => boolean
  /** What the server pays for, where that is more than what is enough to go on. */
  pays?: (profile: Profile) => boolean
}

/** What the main button says on each of the first steps, and what it waits for. */
export const QUICK_STEPS: Record<QuickStartStep, QuickStep> = {
  name: { cta: 'quick.cta.next', ready: ({ name }) => name.trim() !== '' },
  basics: { cta: 'quick.cta.next', ready: ({ birth, gender }) => birth !== null && gender !== null },
  photo: { cta: 'quick.cta.photoOk', ready: hasProfilePhoto, pays: ({ photos }) => photos.length > 0 },
  interests: { cta: 'quick.cta.next', ready: ({ interests }) => interests.length >= MIN_INTERESTS },
  place: { cta: 'quick.cta.done', ready: ({ place }) => place.mode !== 'off' },
}
