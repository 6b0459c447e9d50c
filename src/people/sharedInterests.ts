import { useSessionStore } from '#/core/net/sessionStore'
import type { Bilingual } from '#/ui/i18n/locale'
import { interestById } from './interests'
import type { Person } from './person'
import { useProfileStore } from './profileStore'

const labelsOf = (ids: readonly string[]): Bilingual[] => ids.flatMap((id) => interestById(id)?.label ?? [])

/** What most people like, for who isn't signed in and has no interests of their own to compare with. */
export const COMMON_INTERESTS: readonly Bilingual[] = labelsOf(['photo', 'coffee', 'cafe', 'music', 'books'])

function ownInterests(): readonly Bilingual[] {
  const { userId, guestAt } = useSessionStore.getState()
  return userId || guestAt ? labelsOf(useProfileStore.getState().interests) : COMMON_INTERESTS
}

/** What the two have in common, in the other's order. */
export function sharedInterests({ interests }: Pick<Person, 'interests'>, own = ownInterests()): Bilingual[] {
  const mine = new Set(own.map(({ fa }) => fa))
  return interests.filter(({ fa }) => mine.has(fa))
}
