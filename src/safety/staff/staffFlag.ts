import { create } from 'zustand'
import { forgetWithOwner } from '#/lib/keptStore'

/** Whether the user works for Kivora. This only enables the shortcuts; the server decides what is allowed. */
export const useStaffFlag = create(() => ({ isStaff: false }))
forgetWithOwner(useStaffFlag)

export const setStaffFlag = (isStaff: boolean): void => useStaffFlag.setState({ isStaff })
