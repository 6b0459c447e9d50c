import { useLayoutEffect, useRef } from 'react'
import type { GiftDef } from '#/core/rules/giftTiers'
import { cn } from '#/ui/kit/cn'
import { useImageError } from '#/ui/kit/pictures/useImageError'
import { imageDecoded } from '../imageDecoded'
import { giftArtUrl } from './gifts'
import { GIFT_TIER_ICONS } from './tierLooks'

interface GiftArtProps {
  gift: GiftDef
  /** Width and height, in px. */
  size?: number
  /** Loads the picture at once instead of when it scrolls into view. */
  eager?: boolean
  className?: string
  /** Called when the picture or its replacement is visible. */
  onShown?: () => void
}

/** The picture of a gift. It fades in once it has been decoded, so that the animation is smooth. */
export function GiftArt({ gift, size = 44, eager = false, className, onShown }: GiftArtProps) {
  const image = useRef<HTMLImageElement>(null)
  const src = giftArtUrl(gift.id)
  const [isMissing, miss] = useImageError(src)

  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again for each picture
  useLayoutEffect(() => {
    const { current: picture } = image
    if (picture && !(picture.complete && picture.naturalWidth)) picture.style.opacity = '0'
  }, [src])

  if (!src || isMissing) {
    const Icon = GIFT_TIER_ICONS[gift.tier]
    return (
      <span className={cn('grid shrink-0 place-items-center text-ink-muted', className)} style={{ width: size, height: size }}>
        <Icon size={Math.round(size * 0.62)} aria-hidden="true" />
      </span>
    )
  }
  return (
    <img
      key={src}
      ref={image}
      src={src}
      alt=""
      width={size}
      height={size}
      draggable={false}
      decoding="async"
      loading={eager ? 'eager' : 'lazy'}
      className={cn('pointer-events-none shrink-0 object-contain transition-opacity duration-200', className)}
      onLoad={async ({ currentTarget: picture }) => {
        await imageDecoded(picture)
        picture.style.opacity = ''
        onShown?.()
      }}
      onError={() => {
        miss()
        onShown?.()
      }}
    />
  )
}
