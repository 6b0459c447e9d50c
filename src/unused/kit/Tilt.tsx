import type { PointerEvent, ReactNode } from 'react'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { motion } from '#/ui/kit/animation/motion'
import type { Spring } from '#/ui/kit/animation/spring'
import { useMotionValue, useSpring } from '#/ui/kit/animation/useMotionValue'
import { cn } from '#/ui/kit/cn'
import { useIsMobile } from '../hooks'

const SPRING = { stiffness: 280, damping: 26, mass: 0.4 }

interface TiltProps {
  children: ReactNode
  /** The angle at the edges, in degrees. */
  amount?: number
  spring?: Spring
  className?: string
}

/** Tilts its children towards the mouse. Phones show only the children, because fingers can't hover. */
export function Tilt(props: TiltProps) {
  const flat = useIsMobile()
  const still = usePrefersReducedMotion()
  return flat || still ? props.children : <Leaning {...props} />
}

function Leaning({ children, amount = 10, spring = SPRING, className }: TiltProps) {
  const across = useMotionValue(0)
  const down = useMotionValue(0)
  const rotateY = useSpring(across, spring)
  const rotateX = useSpring(down, spring)

  function lean({ currentTarget, clientX, clientY }: PointerEvent) {
    const box = currentTarget.getBoundingClientRect()
    across.set(((clientX - box.left) / box.width - 0.5) * amount * 2)
    down.set(((clientY - box.top) / box.height - 0.5) * -amount * 2)
  }
  function rest() {
    across.set(0)
    down.set(0)
  }
  // The outer box doesn't move. Otherwise, the edges would move away from under the mouse.
  return (
    <div className={cn('grid', className)} style={{ perspective: 900 }} onPointerMove={lean} onPointerLeave={rest}>
      <motion.div style={{ rotateX, rotateY, transformStyle: 'preserve-3d' }}>{children}</motion.div>
    </div>
  )
}
