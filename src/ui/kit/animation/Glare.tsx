import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { cn } from '../cn'

interface GlareProps {
  color?: string
  /** In degrees. */
  angle?: number
  /** The width of the reflection, in percent of the surface. */
  size?: number
  /** In ms. */
  duration?: number
  delay?: number
  className?: string
}

/** A reflection that moves once across the surrounding surface, in reading direction, and is then removed. */
export function Glare({
  color = 'var(--kv-glare, rgb(255 255 255 / 0.5))',
  angle = -14,
  size = 45,
  duration = 700,
  delay = 0,
  className,
}: GlareProps) {
  const still = usePrefersReducedMotion()
  const [over, setOver] = useState(false)
  const band = useRef<HTMLSpanElement>(null)
  const hidden = still || over

  const animateGlare = useEffectEvent((element: HTMLElement) => {
    // In percent of the band's own width.
    const before = -130
    const beyond = Math.max(330, 10_000 / size + 30)
    const path = [before, beyond].map((x) => ({ transform: `translateX(${x}%) rotate(${angle}deg)` }))
    if (getComputedStyle(element).direction === 'rtl') path.reverse()
    return element.animate(path, { duration, delay, easing: 'ease-in-out', fill: 'both' })
  })
  useEffect(() => {
    if (hidden || !band.current) return
    const animation = animateGlare(band.current)
    animation.onfinish = () => setOver(true)
    return () => animation.cancel()
  }, [hidden])

  if (hidden) return null
  return (
    <span aria-hidden="true" className={cn('pointer-events-none absolute inset-0 z-10 overflow-hidden soft:rounded-[inherit]', className)}>
      <span
        ref={band}
        className="absolute -inset-y-[35%] left-0"
        style={{
          width: `${size}%`,
          background: `linear-gradient(90deg, transparent, ${color}, transparent)`,
          // Hidden until the animation starts, which may take a frame.
          transform: 'translateX(-130%)',
        }}
      />
    </span>
  )
}
