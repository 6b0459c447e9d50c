import { useFoundPictures } from '#/ui/kit/pictures/useImageError'
import { EmptyFace } from './EmptyFace'

/** Shows the first of these pictures that can be loaded, or the empty avatar. Fills its box. */
export function FallbackImage({ pictures, name = '' }: { pictures: readonly (string | null | undefined)[]; name?: string }) {
  const [[picture], miss] = useFoundPictures(pictures)
  if (!picture) return <EmptyFace label={name} />
  return (
    <img
      src={picture}
      alt={name}
      loading="lazy"
      decoding="async"
      draggable={false}
      className="absolute inset-0 size-full object-cover"
      onError={() => miss(picture)}
    />
  )
}
