import { useRef, useState } from 'react'
import { cn } from '#/ui/kit/cn'
import { useImageRetry } from '#/ui/kit/pictures/useImageRetry'

/** A sticker that is a picture. Its emoji is shown until the picture has loaded. */
export function StickerPicture({ src, char }: { src: string; char: string }) {
  const image = useRef<HTMLImageElement>(null)
  const [isMissing, setMissing] = useState(false)
  useImageRetry(image, src, isMissing)
  return (
    <span className="relative grid size-33 place-items-center text-[98px] leading-none">
      {isMissing && <span aria-hidden="true">{char}</span>}
      <img
        ref={image}
        src={src}
        alt={char}
        loading="lazy"
        draggable={false}
        className={cn('absolute inset-0 size-full object-contain', isMissing && 'opacity-0')}
        onLoad={() => setMissing(false)}
        onError={() => setMissing(true)}
      />
    </span>
  )
}
