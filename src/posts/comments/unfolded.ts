import { create } from 'zustand'

/** Ids of the comments whose replies are open. Each row only follows its own. */
export const useUnfolded = create<{ ids: readonly number[] }>()(() => ({ ids: [] }))

export const fold = (comment: number): void => useUnfolded.setState(({ ids }) => ({ ids: ids.filter((id) => id !== comment) }))
export const unfold = (comment: number): void => useUnfolded.setState(({ ids }) => ({ ids: [...new Set([...ids, comment])] }))
export const foldAll = (): void => useUnfolded.setState({ ids: [] })
