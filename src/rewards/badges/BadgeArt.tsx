import { type CSSProperties, useState } from 'react'
import { cn } from '#/ui/kit/cn'
import { type BadgeDef, badgeArtUrl } from './badges'
import { BADGE_RARITY_ICONS } from './rarityIcons'

interface BadgeArtProps {
  badge: BadgeDef
  /** In px, both ways. */
  size?: number
  /** Not earned yet: grey and faint. */
  locked?: boolean
  /** It is seen at once: don't wait for the scroll. */
  eager?: boolean
  className?: string
  style?: CSSProperties
}

export function BadgeArt({ badge, size = 44, locked = false, eager = false, className, style }: BadgeArtProps) {
  const [missing, setMissing] = useState<string | null>(null)
  const src = badgeArtUrl(badge.id)
  if (!src || missing === src) {
    const Icon = BADGE_RARITY_ICONS[badge.rarity]
    return (
      <span
        className={cn('grid shrink-0 place-items-center', locked ? 'text-ink-faint' : 'text-ink-muted', className)}
        style={{ ...style, width: size, height: size }}
      >
        <Icon size={Math.round(size * 0.6)} aria-hidden="true" />
      </span>
    )
  }
  return (
    <img
      src={src}
      alt=""
      width={size}
      height={size}
      draggable={false}
      decoding="async"
      loading={eager ? 'eager' : 'lazy'}
      className={cn('pointer-events-none shrink-0 object-contain', locked && 'opacity-40 grayscale', className)}
      style={style}
      onError={() => setMissing(src)}
    />
  )
}
