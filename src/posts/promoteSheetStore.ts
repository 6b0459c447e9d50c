import { create } from 'zustand'
import { resetPerUser } from '#/core/storage/persistedStore'

/** The user's post that the promotion sheet shows, on any screen. */
export const usePromoteSheet = create<{ id: number | null }>()(() => ({ id: null }))
resetPerUser(usePromoteSheet)

export const openPromoteSheet = ({ id }: { id: number }): void => usePromoteSheet.setState({ id })
export const closePromoteSheet = (): void => usePromoteSheet.setState({ id: null })
