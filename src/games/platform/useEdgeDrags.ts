import { useEffect } from 'react'
import { holdGestureExclusion } from '#/core/device/gestureExclusion'

/** While there is something to drag, a drag from the screen's edge belongs to the board and not to the system's back gesture. */
export const useEdgeDrags = (active: boolean): void => useEffect(() => holdGestureExclusion(active), [active])

/** A press on a board becomes a drag after this many px. Less is a tap with a finger that slips. */
export const DRAG_FROM_PX = 10
