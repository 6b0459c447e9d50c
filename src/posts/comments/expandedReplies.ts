import { create } from 'zustand'

/** Ids of the comments whose replies are open. Each row only follows its own. */
export const useExpandedReplies = create<{ ids: readonly number[] }>()(() => ({ ids: [] }))

export const collapseReplies = (comment: number): void =>
  useExpandedReplies.setState(({ ids }) => ({ ids: ids.filter((id) => id !== comment) }))
export const expandReplies = (comment: number): void => useExpandedReplies.setState(({ ids }) => ({ ids: [...new Set([...ids, comment])] }))
export const collapseAllReplies = (): void => useExpandedReplies.setState({ ids: [] })
