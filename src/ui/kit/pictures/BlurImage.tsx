import { type CSSProperties, useLayoutEffect, useRef, useState } from 'react'
import { cn } from '../cn'
import { blurhashDataUrl } from './blurhash'
import { useImageRetry } from './useImageRetry'
import { useSteadyAddress } from './useSteadyAddress'
import './blurImage.css'

type Fate = 'loading' | 'loaded' | 'failed'

interface BlurImageProps {
  src?: string | null
  srcSet?: string
  /** The displayed width, needed for `srcSet`. */
  sizes?: string
  /** A BlurHash, whose colours show until the picture has loaded. */
  blur?: string
  /** Shown if the picture fails to load. `art` is tried first. If that is the user's own photo, it also shows until then. */
  art?: string | null
  fallback?: string | null
  /** Loads the picture at once. For pictures that are visible from the start. */
  eager?: boolean
  fit?: 'cover' | 'contain'
  alt?: string
  /** Classes of the box that the picture fills. */
  className?: string
  style?: CSSProperties
}

const LAYER = 'absolute inset-0 size-full'
/** A photo on this phone. Drawings are SVG files. */
const PHOTO = /^data:image\/(?!svg)/

/** The picture of a post. Its blurred colours show from the start. */
export function BlurImage({
  src: newest,
  srcSet: newestSet,
  sizes,
  blur,
  art,
  fallback,
  eager,
  fit = 'cover',
  alt = '',
  className,
  style,
}: BlurImageProps) {
  const image = useRef<HTMLImageElement>(null)
  const [known, setKnown] = useState<{ src: typeof newest; fate: Fate }>({ src: newest, fate: 'loading' })
  const src = useSteadyAddress(newest, known.fate === 'failed')
  const srcSet = useSteadyAddress(newestSet, known.fate === 'failed')
  const fate = !src ? 'failed' : known.src === src ? known.fate : 'loading'
  const recordFate = (next: Fate) => setKnown({ src, fate: next })

  // A cached picture may be complete before its `load` event.
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again for each address
  useLayoutEffect(() => {
    if (image.current?.complete) recordFate(image.current.naturalWidth ? 'loaded' : 'failed')
  }, [src])
  useImageRetry(image, src, fate === 'failed')

  const colors = blur ? blurhashDataUrl(blur) : null
  const isOwnPhoto = !!art && PHOTO.test(art)
  const standIn = (fate === 'failed' || isOwnPhoto) && (art || fallback)
  const fitting = fit === 'cover' ? 'object-cover' : 'object-contain'
  const responsive = srcSet && sizes ? { srcSet, sizes } : undefined
  return (
    <span className={cn('soft:relative soft:block soft:size-full overflow-hidden soft:bg-surface-2', className)} style={style}>
      {colors && <img src={colors} alt="" aria-hidden="true" draggable={false} className={LAYER} />}
      {standIn && (
        <img src={standIn} alt="" aria-hidden="true" draggable={false} className={cn(LAYER, isOwnPhoto ? fitting : 'object-cover')} />
      )}
      {src && (
        <img
          ref={image}
          {...responsive}
          src={src}
          alt={alt}
          draggable={false}
          decoding="async"
          loading={eager ? 'eager' : 'lazy'}
          fetchPriority={eager ? 'high' : undefined}
          data-state={fate}
          className={cn(LAYER, 'blur-image', fitting)}
          onLoad={() => recordFate('loaded')}
          onError={() => recordFate('failed')}
        />
      )}
    </span>
  )
}
