import type { ReactNode } from 'react'
import { cn } from '#/ui/kit/cn'
import { useMissingPicture } from '#/ui/kit/useMissingPicture'

interface ToyArtProps {
  src: string | null | undefined
  /** In px, both ways. */
  size: number
  /** Stands in when there is no picture. */
  fallback: ReactNode
  /** It is seen at once: don't wait for the scroll. */
  eager?: boolean
  className?: string
}

/** A rendered thing, as decoration. */
export function ToyArt({ src, size, fallback, eager = false, className }: ToyArtProps) {
  const [isMissing, miss] = useMissingPicture(src)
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
