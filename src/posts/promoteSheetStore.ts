import { create } from 'zustand'
import { forgetWithOwner } from '#/lib/keptStore'

/** The user's post that the promotion sheet shows, on any screen. */
export const usePromoteSheet = create<{ id: number | null }>()(() => ({ id: null }))
forgetWithOwner(usePromoteSheet)

export const openPromoteSheet = ({ id }: { id: number }): void => usePromoteSheet.setState({ id })
export const closePromoteSheet = (): void => usePromoteSheet.setState({ id: null })
