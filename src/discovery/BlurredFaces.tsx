import type { CSSProperties } from 'react'
import { Photo } from '#/ui/identity/Photo'
import { cn } from '#/ui/kit/cn'

interface HiddenFace {
  src?: string | null
  /** The drawn avatar that replaces a missing photo. */
  avatar?: string | null
  name: string
}

/** In px. The blur increases from face to face. */
const SIZES = {
  xxs: { px: 20, overlap: 6, blur: [1.5, 2.5, 3.5, 4.5] },
  xs: { px: 26, overlap: 10, blur: [2, 3.5, 5, 6] },
  sm: { px: 34, overlap: 10, blur: [3, 5, 7, 8] },
  lg: { px: 46, overlap: 10, blur: [4, 7, 9, 11] },
} as const
const FURTHER = 8
const SMALL_BELOW = 40
const ONE_BY_ONE_MS = 90

interface PictureProps {
  face: HiddenFace
  blur: number
  tiny?: boolean
  /** Applies to the blurred copy that covers the picture. */
  style?: CSSProperties
  clear?: boolean
}

function Picture({ face: { src, avatar }, blur, tiny, style, clear = false }: PictureProps) {
  if (!src && !avatar) return <span className="block size-full bg-surface-3" />
  const photo = <Photo src={src ?? avatar} fallback={avatar} tiny={tiny} eager />
  return (
    <>
      {clear && photo}
      <span className="absolute inset-0 transition-opacity duration-420" style={{ filter: `blur(${blur}px)`, scale: '1.25', ...style }}>
        {photo}
      </span>
    </>
  )
}

/** A face that can't be recognised. */
export const BlurredFace = ({ face, blur, className }: { face: HiddenFace; blur: number; className?: string }) => (
  <span aria-hidden="true" className={cn('relative block overflow-hidden rounded-full', className)}>
    <Picture face={face} blur={blur} tiny />
  </span>
)

interface BlurredFacesProps {
  faces: readonly HiddenFace[]
  size?: keyof typeof SIZES
  revealed?: boolean
  /** Adds a ring in the brand colour. */
  celebrate?: boolean
  max?: number
}

/** Some of the visitors, blurred until they are revealed one after another. */
export function BlurredFaces({ faces, size = 'sm', revealed = false, celebrate = revealed, max = 3 }: BlurredFacesProps) {
  const { px, overlap, blur } = SIZES[size]
  return (
    <span aria-hidden="true" className="isolate inline-flex">
      {faces.slice(0, max).map((face, k) => (
        <span
          // biome-ignore lint/suspicious/noArrayIndexKey: faces have no id, and two may share a name
          key={k}
          className={cn(
            'relative shrink-0 overflow-hidden rounded-full ring-2 transition-shadow duration-300',
            celebrate ? 'ring-brand' : 'ring-ground',
          )}
          style={{ width: px, height: px, marginInlineStart: k && -overlap }}
        >
          <Picture
            face={face}
            blur={blur[k] ?? FURTHER}
            tiny={px < SMALL_BELOW}
            clear={revealed}
            style={{ opacity: revealed ? 0 : 1, transitionDelay: revealed ? `${k * ONE_BY_ONE_MS}ms` : undefined }}
          />
        </span>
      ))}
    </span>
  )
}
