import { type Pass, usePassesStore } from '#/discovery/passesStore'
import { isBlockedOrMuted, useBlocksStore } from '#/safety/blocks/blocksStore'

/** Whom the person has passed on, without those whom they don't want to see at all. */
export function usePassedPeople(): Pass[] {
  const people = usePassesStore((passes) => passes.people)
  const { ids, muted } = useBlocksStore()
  return people.filter(({ id }) => !isBlockedOrMuted(ids, muted, id))
}
