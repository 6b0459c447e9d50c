import type { QuickStartStep } from '#/account/quickStartStore'
import { hasProfilePhoto, type Profile } from '#/people/profileStore'
import type { TextKey } from '#/ui/i18n/translate'
import { MIN_INTERESTS } from './setupSteps'

/** What the main button says on each of the first steps, and what it waits for. */
export const QUICK_STEPS: Record<QuickStartStep, { cta: TextKey; ready: (profile: Profile) => boolean }> = {
  name: { cta: 'quick.cta.next', ready: ({ name }) => name.trim() !== '' },
  basics: { cta: 'quick.cta.next', ready: ({ birth, gender }) => birth !== null && gender !== null },
  photo: { cta: 'quick.cta.photoOk', ready: hasProfilePhoto },
  interests: { cta: 'quick.cta.next', ready: ({ interests }) => interests.length >= MIN_INTERESTS },
  place: { cta: 'quick.cta.done', ready: ({ place }) => place.mode !== 'off' },
}
