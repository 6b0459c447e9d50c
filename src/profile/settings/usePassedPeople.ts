import { isBlockedOrMuted, useBlocksStore } from '#/people/blocksStore'
import { type Pass, usePassesStore } from '#/people/passesStore'

/** Whom the person has passed on, without those whom they don't want to see at all. */
export function usePassedPeople(): Pass[] {
  const people = usePassesStore((passes) => passes.people)
  const { ids, muted } = useBlocksStore()
  return people.filter(({ id }) => !isBlockedOrMuted(ids, muted, id))
}
