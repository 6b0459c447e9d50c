import { type CSSProperties, type ImgHTMLAttributes, useLayoutEffect, useRef, useState } from 'react'
import { cn } from '#/ui/kit/cn'
import { useImageRetry } from '#/ui/kit/pictures/useImageRetry'
import { useSteadyAddress } from '#/ui/kit/pictures/useSteadyAddress'
import { FallbackImage } from './FallbackImage'
import './photo.css'

type Fate = 'loading' | 'loaded' | 'failed'

/** Remembers for the whole app whether each address could be loaded, so that a picture shows at once wherever it appears again. */
const MAX_ADDRESSES = 600
const fates = { loaded: new Set<string>(), failed: new Set<string>() }

function rememberFate(src: string, fate: 'loaded' | 'failed'): void {
  if (fates.loaded.size + fates.failed.size > MAX_ADDRESSES) {
    fates.loaded.clear()
    fates.failed.clear()
  }
  fates[fate].add(src)
}

function recallFate(src: string | undefined): Fate {
  if (!src || (fates.failed.has(src) && !fates.loaded.has(src))) return 'failed'
  return fates.loaded.has(src) ? 'loaded' : 'loading'
}

interface PhotoProps extends Omit<ImgHTMLAttributes<HTMLImageElement>, 'src' | 'className' | 'style'> {
  src?: string | null
  /** Shown if the picture is missing or fails to load. `art` is tried first. */
  fallback?: string | null
  art?: string | null
  /** Shows a plain background during loading. For small circles. */
  tiny?: boolean
  /** Loads the picture at once. For pictures that are visible from the start. */
  eager?: boolean
  /** Classes of the box that the picture fills. */
  className?: string
  style?: CSSProperties
}

export function Photo({ src, fallback, art, tiny, eager, className, style, alt = '', onLoad, onError, ...rest }: PhotoProps) {
  const image = useRef<HTMLImageElement>(null)
  const [known, setKnown] = useState(() => ({ address: src || undefined, fate: recallFate(src || undefined) }))
  const address = useSteadyAddress(src || undefined, known.fate === 'failed')
  const fate = known.address === address ? known.fate : recallFate(address)

  function recordFate(next: 'loaded' | 'failed'): void {
    if (!address) return
    rememberFate(address, next)
    setKnown({ address, fate: next })
  }
  // A cached picture may be complete before its `load` event.
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again for each address
  useLayoutEffect(() => {
    if (image.current?.complete) recordFate(image.current.naturalWidth ? 'loaded' : 'failed')
  }, [address])
  useImageRetry(image, address, fate === 'failed')

  return (
    <span className={cn('photo soft:relative soft:block soft:size-full overflow-hidden', className)} style={style}>
      <span aria-hidden="true" data-state={fate} className={tiny ? 'photo-flat' : 'photo-map'} />
      {/* Some callers pass the picture itself as the fallback. */}
      {fate === 'failed' && <FallbackImage pictures={[art, fallback === address ? null : fallback]} name={address ? '' : alt} />}
      {address && (
        <img
          {...rest}
          ref={image}
          src={address}
          alt={alt}
          draggable={false}
          decoding="async"
          loading={eager ? 'eager' : 'lazy'}
          fetchPriority={eager ? 'high' : undefined}
          className="photo-image"
          onLoad={(event) => {
            recordFate('loaded')
            onLoad?.(event)
          }}
          onError={(event) => {
            recordFate('failed')
            onError?.(event)
          }}
        />
      )}
    </span>
  )
}
