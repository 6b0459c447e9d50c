/*
 * Animates a number by writing to the DOM directly, so no frame needs a React render. React itself
 * renders the final value, and the layout effect replaces it before the browser paints.
 */
import { useEffectEvent, useLayoutEffect, useRef } from 'react'
import { useNum } from '#/core/i18n/hooks'
import { animate } from '#/ui/kit/animation/animate'
import { EASE_KV } from '#/ui/kit/animation/transitions'
import { useReducedMotion } from '#/ui/kit/animation/useReducedMotion'

interface CountUpProps {
  to: number
  ms?: number
  /** In ms. */
  delay?: number
}

/** A number that counts up to its value when it appears, and on to each new one. */
export function CountUp({ to, ms = 320, delay = 0 }: CountUpProps) {
  const num = useNum()
  const still = useReducedMotion()
  const text = useRef<HTMLSpanElement>(null)
  // The unrounded value on display. A new target during a run continues from here instead of from
  // 0.
  const shown = useRef(0)
  const writeNumber = useEffectEvent((value: number) => {
    shown.current = value
    if (text.current) text.current.textContent = num(Math.round(value))
  })
  useLayoutEffect(() => {
    // With reduced motion the final value appears at once.
    if (still) return writeNumber(to)
    writeNumber(shown.current)
    const run = animate(shown.current, to, {
      duration: ms / 1000,
      delay: delay / 1000,
      ease: EASE_KV,
      onUpdate: (value) => writeNumber(value),
    })
    return () => run.stop()
  }, [to, ms, delay, still])
  return (
    <span ref={text} className="tabular-nums">
      {num(to)}
    </span>
  )
}
