import type { CSSProperties } from 'react'
import { cn } from '#/ui/kit/cn'
import { useImageError } from '#/ui/kit/pictures/useImageError'
import { type BadgeDef, badgeArtUrl } from './badges'
import { BADGE_RARITY_ICONS } from './rarityIcons'

interface BadgeArtProps {
  badge: BadgeDef
  /** Width and height, in px. */
  size?: number
  /** Not earned yet. The badge is pale but recognisable. */
  locked?: boolean
  /** Loads the picture at once instead of when it scrolls into view. */
  eager?: boolean
  className?: string
  style?: CSSProperties
}

export function BadgeArt({ badge, size = 44, locked = false, eager = false, className, style }: BadgeArtProps) {
  const src = badgeArtUrl(badge.id)
  const [isMissing, miss] = useImageError(src)
  if (!src || isMissing) {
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
      className={cn('pointer-events-none shrink-0 object-contain', locked && 'opacity-55 saturate-40', className)}
      style={style}
      onError={miss}
    />
  )
}
