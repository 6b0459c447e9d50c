import { useBlocksStore } from './blocksStore'

/** Whether the user has blocked this person, whose words and deeds are left out everywhere. */
export const isBlocked = (id: number | null | undefined): boolean => id != null && useBlocksStore.getState().ids.includes(id)

/** The same for components, which then also follow later blocks. */
export function useIsBlocked(): typeof isBlocked {
  const ids = useBlocksStore((blocks) => blocks.ids)
  return (id) => id != null && ids.includes(id)
}

/** People without blocked ones, who don't count in the total either. */
export function useWithoutBlocked<List extends { people: readonly { id: number }[]; total: number | null }>(list: List): List {
  const isHidden = useIsBlocked()
  const people = list.people.filter(({ id }) => !isHidden(id))
  const gone = list.people.length - people.length
  return gone ? { ...list, people, total: list.total && Math.max(0, list.total - gone) } : list
}

/** Calls `run` for each person whom the user blocks, on this phone or another one. */
export const onBlocked = (run: (id: number) => void): (() => void) =>
  useBlocksStore.subscribe(({ ids }, before) => {
    if (ids !== before.ids) for (const id of ids) if (!before.ids.includes(id)) run(id)
  })

/** Calls `run` whenever the user has blocked or unblocked someone. Returns a function that stops this. */
export const onBlocksChanged = (run: () => void): (() => void) =>
  useBlocksStore.subscribe(({ ids }, before) => {
    if (ids !== before.ids) run()
  })
