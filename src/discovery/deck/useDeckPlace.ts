import { useLayoutEffect, useRef, useState } from 'react'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { clamp } from '#/lib/clamp'
import { useMotionValue, useSpring, useTransform } from '#/ui/kit/animation/useMotionValue'

const LIFT = { spring: { stiffness: 220, damping: 30, mass: 0.7 }, px: 24, scale: 0.03 }
/** The header's lower edge, in px. */
const HEADER = 92
const SETTLES_MS = 340
const FOCUS_FROM = 140

/** The place of the cards on the screen, which depends on the offers below them. */
export function useDeckPlace(onItsSide: boolean) {
  const still = usePrefersReducedMotion()
  const ref = useRef<HTMLDivElement>(null)
  /** How far the user drags the offers from their position, from −1 to 1. */
  const pull = useMotionValue(0)
  /** The height that the offers take from the cards, in px. */
  const shift = useMotionValue(0)
  /** The height that the cards cover from below while nothing lifts them, and their position and height. */
  const covered = useMotionValue(0)
  const box = useMotionValue({ top: HEADER, height: 1 })

  const lift = useSpring(pull, LIFT.spring)
  const y = useTransform(() => (still ? 0 : lift.get() * LIFT.px) - shift.get())
  const scale = useTransform(() => {
    // On a short screen the offers lift the cards, which shrink so that the header doesn't cover them.
    const under = onItsSide ? 0 : Math.max(0, HEADER - box.get().top + shift.get())
    return (1 - under / box.get().height) * (1 + (still ? 0 : lift.get() * LIFT.scale))
  })
  const inset = useTransform(() => covered.get() + shift.get())
  const [focusY, setFocusY] = useState(0.72)
  useLayoutEffect(() => {
    let timer: ReturnType<typeof setTimeout>
    function measure(): void {
      const { offsetTop, offsetHeight, offsetParent } = ref.current!
      box.set({ top: offsetTop, height: offsetHeight || 1 })
      covered.set((offsetParent?.clientHeight ?? innerHeight) - offsetTop)
    }
    function settle(): void {
      clearTimeout(timer)
      timer = setTimeout(() => {
        const top = innerHeight - inset.get()
        setFocusY(clamp(1 - (FOCUS_FROM + top) / 2 / innerHeight, 0.5, 0.95))
      }, SETTLES_MS)
    }
    const sizes = new ResizeObserver(measure)
    sizes.observe(ref.current!)
    sizes.observe(document.documentElement)
    const end = inset.on('change', settle)
    measure()
    settle()
    return () => {
      sizes.disconnect()
      clearTimeout(timer)
      end()
    }
  }, [covered, box, inset])
  return {
    ref,
    style: { y, scale },
    pull,
    shift,
    lift,
    /** The height that the cards cover from below, and the vertical middle of the space above them. */
    inset,
    focusY,
  }
}
