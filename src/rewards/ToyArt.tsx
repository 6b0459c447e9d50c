import type { ReactNode } from 'react'
import { cn } from '#/ui/kit/cn'
import { useImageError } from '#/ui/kit/pictures/useImageError'

interface ToyArtProps {
  src: string | null | undefined
  /** Width and height, in px. */
  size: number
  /** Shown if the picture can't be loaded. */
  fallback: ReactNode
  /** Loads the picture at once instead of when it scrolls into view. */
  eager?: boolean
  className?: string
}

/** A rendered picture of an object, for decoration. */
export function ToyArt({ src, size, fallback, eager = false, className }: ToyArtProps) {
  const [isMissing, miss] = useImageError(src)
  if (!src || isMissing) return fallback
  return (
    <img
      src={src}
      alt=""
      width={size}
      height={size}
      draggable={false}
      loading={eager ? undefined : 'lazy'}
      className={cn('pointer-events-none shrink-0 object-contain', className)}
      onError={miss}
    />
  )
}
