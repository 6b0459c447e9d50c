import type { CSSProperties } from 'react'
import { cn } from '#/ui/kit/cn'
import './ArenaRing.css'

/** A glowing ring that rotates around a player's seat, in the seat's colour. `seconds`: the duration of one rotation. */
export const ArenaRing = ({ color, seconds = 2.4, className }: { color?: string; seconds?: number; className?: string }) => (
  <span
    aria-hidden="true"
    className={cn('arena-ring', className)}
    style={{ '--kv-seat': color, animationDuration: `${seconds}s` } as CSSProperties}
  />
)
