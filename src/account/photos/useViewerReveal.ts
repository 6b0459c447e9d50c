/*
 * Animates a circular clip on the viewer's box, from the tapped photo to the whole box and back.
 * The stage goes from 'opening' to 'open' and then to 'closing', and onClose is called only after
 * the closing transition. With reduced motion, both animations are skipped and onClose is called
 * at once.
 */
import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { useReducedMotion } from '#/ui/kit/animation/useReducedMotion'

const OPEN_MS = 380
const OPEN = `${OPEN_MS}ms cubic-bezier(0.22, 1, 0.36, 1)`
const CLOSE_MS = 300
const CLOSE = `${CLOSE_MS}ms cubic-bezier(0.4, 0, 0.6, 1)`
const SETTLED_MS = 400

/** The circular clip of the viewer: as small as the photo that it opened from, or beyond every corner. */
function applyClip(box: HTMLElement, from: DOMRect, open: boolean, transition = ''): void {
  const bounds = box.getBoundingClientRect()
  // Uses the layout size, because the element may be scaled.
  const { width, height } = { width: box.offsetWidth || bounds.width, height: box.offsetHeight || bounds.height }
  const x = from.left + from.width / 2
  const y = from.top + from.height / 2
  // Reaches the farthest corner and 8 px more. For a photo centred at (50, 50) in a box of 400 ×
  // 800, that is hypot(350, 750) + 8, about 836 px.
  const radius = open ? Math.hypot(Math.max(x, width - x), Math.max(y, height - y)) + 8 : from.width / 2
  box.style.transition = transition && `clip-path ${transition}, transform ${transition}`
  box.style.transformOrigin = `${x}px ${y}px`
  box.style.clipPath = `circle(${radius}px at ${x}px ${y}px)`
  box.style.transform = open ? 'none' : 'scale(0.92)'
}

function clearClip({ style }: HTMLElement): void {
  style.transition = ''
  style.clipPath = ''
  style.transform = ''
}

/** Lets the viewer grow out of the tapped photo and shrink back into it. */
export function useViewerReveal(box: RefObject<HTMLElement | null>, from: DOMRect, onClose: () => void) {
  const still = useReducedMotion()
  const [stage, setStage] = useState<'opening' | 'open' | 'closing'>('opening')
  const closing = useRef<ReturnType<typeof setTimeout>>(undefined)

  const openViewer = useEffectEvent(() => {
    setStage('open')
    if (still) return
    const element = box.current!
    applyClip(element, from, false)
    // Reading the width makes the browser apply the small circle first. Without it, both states
    // would merge and nothing would move.
    void element.offsetWidth
    applyClip(element, from, true, OPEN)
    // Runs 20 ms after the opening transition should end. If closing has begun by then, the clip
    // is left alone, or the shrinking circle would vanish.
    return setTimeout(() => closing.current ?? clearClip(element), SETTLED_MS)
  })
  useLayoutEffect(() => {
    const timer = openViewer()
    return () => clearTimeout(timer)
  }, [])
  useEffect(() => () => clearTimeout(closing.current), [])

  function closeViewer(): void {
    // A second call during the closing animation does nothing, so the timer isn't started twice.
    if (closing.current) return
    if (still) {
      onClose()
      return
    }
    const element = box.current!
    // The clip is removed after opening, so the large circle is set again as the start for the
    // shrinking one.
    applyClip(element, from, true)
    void element.offsetWidth
    applyClip(element, from, false, CLOSE)
    setStage('closing')
    closing.current = setTimeout(onClose, CLOSE_MS)
  }

  return { stage, closeViewer }
}
