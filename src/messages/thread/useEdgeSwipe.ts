/*
 * Turns a pointer drag from the back edge into page movement and, past a threshold, into a call of
 * the back callback. A press on the element adds move and release listeners to the window, which
 * live until the drag ends or is given up. Moves only update shared variables, and one animation
 * frame at a time paints them. The release either slides the page out and leaves after a short
 * timer, or slides it back.
 */
import { type RefObject, useEffect, useEffectEvent } from 'react'
import { holdGestureExclusion } from '#/core/device/gestureExclusion'
import { haptic } from '#/core/device/haptics'
import { hasOverlayOnCurrentLayer } from '#/ui/navigation/backStack'
import { isAtKey } from '#/ui/navigation/navigation'
import { EDGE_SWIPE_COMMIT, EDGE_SWIPE_START, fromBackEdge } from './gestures'

const DRAG_FROM_PX = 4
const EASE = 'cubic-bezier(0.22, 1, 0.36, 1)'

/**
 * Leaves the screen by a swipe from the back edge. The screen follows the finger. `isCovered`: something is open on the screen, which the
 * phone's own gesture closes.
 */
export function useEdgeSwipe(screen: RefObject<HTMLElement | null>, onBack: () => void, isCovered = false): void {
  // Calls the newest onBack without attaching the listeners again at every render.
  const leave = useEffectEvent(onBack)
  useEffect(() => holdGestureExclusion(!isCovered), [isCovered])
  useEffect(() => {
    const element = screen.current!
    const movePage = (offset: number, transition = '') => {
      const way = document.documentElement.dir === 'rtl' ? -1 : 1
      element.style.transition = transition
      element.style.transform = offset ? `translateX(${way * offset}px)` : ''
      // Fades by up to 35 percent: halfway across the screen the opacity is 0.825, at full width
      // 0.65.
      element.style.opacity = offset ? String(1 - (0.35 * offset) / innerWidth) : ''
    }
    let stopListening = () => {}
    let leaving: ReturnType<typeof setTimeout> | undefined

    const handlePointerDown = (event: PointerEvent) => {
      if (!event.isPrimary || fromBackEdge(event.clientX) > EDGE_SWIPE_START || hasOverlayOnCurrentLayer()) return
      const [start, startY] = [fromBackEdge(event.clientX), event.clientY]
      let [offset, frame, armed] = [0, 0, false]
      const handlePointerMove = ({ pointerId, clientX, clientY }: PointerEvent) => {
        if (pointerId !== event.pointerId) return
        const travel = fromBackEdge(clientX) - start
        // Until the drag has begun, a mostly vertical movement counts as scrolling and ends the
        // tracking of this press.
        if (!offset && Math.abs(clientY - startY) > Math.abs(travel)) return stopListening()
        if (!offset && travel <= DRAG_FROM_PX) return
        // A nonzero offset also marks that the drag has begun. With the minimum of 0.1, a finger
        // that returns to its start, say a travel of -20, doesn't bring back the checks above.
        offset = Math.max(0.1, travel)
        const isFar = offset / innerWidth >= EDGE_SWIPE_COMMIT
        // Vibrates on each crossing of the threshold, not on every move beyond it. Going back
        // below it disarms the swipe.
        if (isFar && !armed) haptic('select')
        armed = isFar
        if (!frame)
          frame = requestAnimationFrame(() => {
            frame = 0
            movePage(offset)
          })
      }
      const handlePointerUp = ({ pointerId, type }: PointerEvent) => {
        if (pointerId !== event.pointerId) return
        stopListening()
        if (!offset) return
        // A pointercancel slides the page back even if the swipe was armed.
        if (type === 'pointerup' && armed) {
          haptic('medium')
          movePage(innerWidth, `transform 180ms ${EASE}, opacity 180ms linear`)
          // Remembers the history entry at release, to compare it when the timer fires.
          const { key } = history.state ?? {}
          // A link or the back button may have led elsewhere by then.
          leaving = setTimeout(() => (isAtKey(key) ? leave() : movePage(0)), 160)
        } else {
          movePage(0, `transform 220ms ${EASE}, opacity 220ms ${EASE}`)
          setTimeout(() => {
            element.style.transition = ''
          }, 240)
        }
      }
      stopListening = () => {
        // A frame still waiting would otherwise paint the last finger position over the closing
        // animation.
        cancelAnimationFrame(frame)
        removeEventListener('pointermove', handlePointerMove)
        removeEventListener('pointerup', handlePointerUp)
        removeEventListener('pointercancel', handlePointerUp)
      }
      addEventListener('pointermove', handlePointerMove)
      addEventListener('pointerup', handlePointerUp)
      addEventListener('pointercancel', handlePointerUp)
    }
    element.addEventListener('pointerdown', handlePointerDown)
    return () => {
      stopListening()
      clearTimeout(leaving)
      element.removeEventListener('pointerdown', handlePointerDown)
      movePage(0)
    }
  }, [screen])
}
