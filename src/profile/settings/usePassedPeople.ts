import { isBlockedOrMuted, useBlocksStore } from '#/people/blocksStore'
import { type Pass, usePassesStore } from '#/people/passesStore'

/** The people whom the user has passed on, without blocked and muted ones. */
export function usePassedPeople(): Pass[] {
  const people = usePassesStore((passes) => passes.people)
  const { ids, muted } = useBlocksStore()
  return people.filter(({ id }) => !isBlockedOrMuted(ids, muted, id))
}
