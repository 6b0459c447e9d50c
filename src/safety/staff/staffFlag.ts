import { create } from 'zustand'
import { resetPerUser } from '#/core/storage/persistedStore'

/** Whether the user works for Kivora. This only enables the shortcuts; the server decides what is allowed. */
export const useStaffFlag = create(() => ({ isStaff: false }))
resetPerUser(useStaffFlag)

export const setStaffFlag = (isStaff: boolean): void => useStaffFlag.setState({ isStaff })
