import { type ReactNode, useState } from 'react'
import { cn } from '#/ui/kit/cn'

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
  const [missing, setMissing] = useState<string | null>(null)
  if (!src || missing === src) return fallback
  return (
    <img
      src={src}
      alt=""
      width={size}
      height={size}
      draggable={false}
      loading={eager ? undefined : 'lazy'}
      className={cn('pointer-events-none shrink-0 object-contain', className)}
      onError={() => setMissing(src)}
    />
  )
}
