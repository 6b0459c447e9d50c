import { create } from 'zustand'
import { forgetWithOwner } from '#/lib/keptStore'

/** Whether the person works for Kivora. It only opens the shortcuts: what they may do, the server decides. */
export const useStaffFlag = create(() => ({ isStaff: false }))
forgetWithOwner(useStaffFlag)

export const setStaffFlag = (isStaff: boolean): void => useStaffFlag.setState({ isStaff })
