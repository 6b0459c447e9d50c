import { type RefObject, use, useEffect, useEffectEvent, useRef } from 'react'
import { InFrontContext } from '#/core/device/inFront'

/** An element that stays in view for this long counts as shown. */
const SHOWN_AFTER_MS = 1000
const LOOK_EVERY_MS = 250
const STEPS = Array.from({ length: 11 }, (_, k) => k / 10)

/** Half of the element is on the screen, or it fills half of the screen. */
const isMostlyIn = ({ intersectionRatio, intersectionRect }: IntersectionObserverEntry) =>
  intersectionRatio >= 0.5 || intersectionRect.height >= innerHeight / 2

/** Whether the user can see the middle of the element's visible part: no other page, sheet or full-screen layer covers it. */
function isUncovered(element: Element): boolean {
  const { left, right, top, bottom } = element.getBoundingClientRect()
  const x = (Math.max(0, left) + Math.min(innerWidth, right)) / 2
  const y = (Math.max(0, top) + Math.min(innerHeight, bottom)) / 2
  return element.contains(document.elementFromPoint(x, y))
}

/**
 * Calls `run` once, when the element has been in view and uncovered for `after` ms while the page is visible. Returns a function that stops
 * this.
 */
function whenShown(element: Element, run: () => unknown, after: number): () => void {
  let timer: ReturnType<typeof setInterval> | undefined
  /**
   * Number of consecutive checks at which the element was visible. Counting is necessary, because a locked phone stops the timers but not
   * the clock.
   */
  let found = 0
  const checkVisibility = () => {
    found = !document.hidden && isUncovered(element) ? found + 1 : 0
    if ((found - 1) * LOOK_EVERY_MS < after) return
    stop()
    run()
  }
  const observer = new IntersectionObserver(
    (entries) => {
      // A busy page gets several changes at once, of which the last one counts.
      const isIn = isMostlyIn(entries.at(-1)!)
      if (isIn === (timer !== undefined)) return
      clearInterval(timer)
      timer = isIn ? setInterval(checkVisibility, LOOK_EVERY_MS) : undefined
      found = 0
      if (isIn) checkVisibility()
    },
    { threshold: STEPS },
  )
  const stop = () => {
    observer.disconnect()
    clearInterval(timer)
  }
  observer.observe(element)
  return stop
}

/**
 * Calls `run` once the user has really seen something: `box` was on the screen, in front and uncovered for a second. Everything that counts
 * as seen uses this: profile views, ad impressions, read marks, and badges that disappear. `what` identifies the content, so that new
 * content in the same box counts again; `null` means that there is nothing to see. `after` replaces the second, in ms.
 */
export function useImpression(
  box: RefObject<Element | null>,
  what: string | number | null,
  run: () => unknown,
  after: number = SHOWN_AFTER_MS,
): void {
  const isInFront = use(InFrontContext)
  const counted = useRef<typeof what>(null)
  const reportImpression = useEffectEvent(() => {
    counted.current = what
    run()
  })
  useEffect(() => {
    if (what === null) counted.current = null
    if (what === counted.current || !isInFront || !box.current) return
    return whenShown(box.current, () => reportImpression(), after)
  }, [box, what, isInFront, after])
}
