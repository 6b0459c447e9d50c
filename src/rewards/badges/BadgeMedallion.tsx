import { Lock } from 'lucide-react'
import { cn } from '#/ui/kit/cn'
import { BadgeArt } from './BadgeArt'
import type { BadgeDef } from './badges'

interface BadgeMedallionProps {
  badge: BadgeDef
  /** Width and height, in px. */
  size?: number
  locked?: boolean
  /** Shows a lock on a locked badge. */
  lock?: boolean
  className?: string
}

/** A badge, with a lock if requested. The picture already contains the rim. */
export function BadgeMedallion({ badge, size = 56, locked = false, lock = false, className }: BadgeMedallionProps) {
  const disc = Math.round(size * 0.36)
  return (
    <span className={cn('soft:relative grid shrink-0 place-items-center rounded-full', className)} style={{ width: size, height: size }}>
      <BadgeArt badge={badge} size={size} locked={locked} />
      {locked && lock && (
        <span
          className="absolute end-0 bottom-0 grid place-items-center rounded-full bg-surface-3 text-ink-muted"
          style={{ width: disc, height: disc }}
        >
          <Lock size={Math.round(size * 0.2)} aria-hidden="true" />
        </span>
      )}
    </span>
  )
}
