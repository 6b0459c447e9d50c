import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn } from '#/ui/kit/cn'
import { TONES, type Tone } from '#/ui/kit/tones'
import { ToyArt } from '../ToyArt'
import { PROMO_ART, type PromoArtName } from './promoPictures'
import { FLOAT_SPOTS } from './promoScenes'

interface PromoArtProps {
  art?: PromoArtName
  /** Replaces `art`. */
  photo?: string
  /** Shown if the picture can't be loaded. */
  fallback: LucideIcon
  tone?: Tone
  /** Avatars that float above the picture. */
  faces?: readonly ReactNode[]
  /** A scene behind the picture. */
  backdrop?: ReactNode
  /** Fills its parent instead of being a card. The picture is then at the end, or in the centre with `centerArt`. */
  bleed?: boolean
  centerArt?: boolean
  className?: string
}

/** The picture of a promotion. */
export function PromoArt({
  art,
  photo,
  fallback: Icon,
  tone = 'brand',
  faces = [],
  backdrop,
  bleed = false,
  centerArt = false,
  className,
}: PromoArtProps) {
  const place = !bleed ? 'inset-[10%]' : centerArt ? 'inset-[8%]' : 'inset-y-[6%] end-[6%] w-[62%]'
  const spots = FLOAT_SPOTS[bleed ? 'bleed' : 'card']
  return (
    <div
      aria-hidden="true"
      className={cn(
        TONES[tone],
        'overflow-hidden bg-tone-soft',
        bleed ? 'absolute inset-0' : 'relative aspect-4/3 rounded-card',
        className,
      )}
    >
      {backdrop && <div className={cn('absolute inset-0', !bleed && 'opacity-70')}>{backdrop}</div>}
      <div className={cn('absolute grid place-items-center', place)}>
        <ToyArt
          src={photo ?? (art && PROMO_ART[art])}
          size={160}
          className="absolute inset-0 size-full"
          fallback={<Icon strokeWidth={1.5} className="size-[46%] text-tone opacity-40" />}
        />
      </div>
      {faces.slice(0, spots.length).map((face, k) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the face
        <span key={k} className="absolute" style={spots[k]}>
          {face}
        </span>
      ))}
    </div>
  )
}
