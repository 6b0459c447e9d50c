import type { Bilingual } from '#/core/i18n/locale'
import { useSessionStore } from '#/core/session/sessionStore'
import { interestById } from '#/people/interests'
import type { Person } from '#/people/person'
import { useProfileStore } from './profileStore'

const labelsOf = (ids: readonly string[]): Bilingual[] => ids.flatMap((id) => interestById(id)?.label ?? [])

/** Popular interests, used for comparison while nobody is signed in. */
export const COMMON_INTERESTS: readonly Bilingual[] = labelsOf(['photo', 'coffee', 'cafe', 'music', 'books'])

function ownInterests(): readonly Bilingual[] {
  const { userId, guestAt } = useSessionStore.getState()
  return userId || guestAt ? labelsOf(useProfileStore.getState().interests) : COMMON_INTERESTS
}

/** The interests that both have, in the other person's order. */
export function sharedInterests({ interests }: Pick<Person, 'interests'>, own = ownInterests()): Bilingual[] {
  const ownLabels = new Set(own.map(({ fa }) => fa))
  return interests.filter(({ fa }) => ownLabels.has(fa))
}
