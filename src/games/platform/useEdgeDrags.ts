import { useEffect } from 'react'
import { holdGestureExclusion } from '#/core/device/gestureExclusion'

/** A drag that begins at the screen's edge is the board's, and not the system's way back, while there is something to drag. */
export const useEdgeDrags = (active: boolean): void => useEffect(() => holdGestureExclusion(active), [active])
