/*
 * Shows a photo as large as its frame allows, and swaps it for a round placeholder face once the
 * image's error event has reported this src as failed.
 */
import { EmptyFace } from '#/ui/identity/EmptyFace'
import { useImageError } from '#/ui/kit/pictures/useImageError'

export function ViewerImage({ src, eager }: { src: string; eager: boolean }) {
  const [isMissing, miss] = useImageError(src)
  if (isMissing)
    return (
      <span className="relative size-40 overflow-hidden rounded-full">
        <EmptyFace />
      </span>
    )
  return (
    <img
      src={src}
      alt=""
      draggable={false}
      decoding="async"
      loading={eager ? 'eager' : 'lazy'}
      className="max-h-full max-w-full select-none object-contain"
      onError={miss}
    />
  )
}
