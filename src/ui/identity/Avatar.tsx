import { useT } from '#/core/i18n/hooks'
import type { Seal } from '#/core/rules/seal'
import { clamp } from '#/lib/clamp'
import { cn } from '#/ui/kit/cn'
import { AuraRing, auraWidth } from './AuraRing'
import { GoldCrown } from './GoldCrown'
import { Photo } from './Photo'
import { VerifiedBadge } from './VerifiedBadge'

const SIZES = { xs: 24, sm: 32, md: 44, lg: 64, xl: 108 } as const
export type AvatarSize = keyof typeof SIZES | number

interface AvatarProps {
  src?: string | null
  /** The drawn avatar of people without a photo. */
  fallback?: string | null
  /** The picture's name for screen readers. */
  name?: string
  size?: AvatarSize
  /** Shows the rim and crown of gold members. The crown extends above the box. */
  gold?: boolean
  /** The kind of the person's aura. */
  aura?: string | null
  /** The colour of a ring with a gap around the picture. */
  frame?: string
  /** Shows a green dot. There is none for people who are offline, because they may only hide that they are online. */
  online?: boolean
  seal?: Seal | null
  /** Loads the picture at once. For avatars that are visible from the start. */
  eager?: boolean
  className?: string
}

/** A round picture with a person's badges and styles. Use `PersonAvatar` if you have a person. */
export function Avatar({ src, fallback, name, size = 'md', gold, aura, frame, online, seal, eager, className }: AvatarProps) {
  const px = typeof size === 'number' ? Math.round(size) : SIZES[size]
  const worn = aura ? auraWidth(px) : 0
  return (
    <span className={cn('soft:relative soft:inline-block shrink-0 align-middle', className)} style={{ width: px, height: px }}>
      <Photo
        src={src}
        fallback={fallback}
        alt={name}
        eager={eager}
        tiny
        className="rounded-full"
        style={{ boxShadow: frame && `0 0 0 2px var(--kv-ground), 0 0 0 4px ${frame}` }}
      />
      {aura && <AuraRing kind={aura} width={worn} />}
      {gold && <span className="absolute rounded-full inset-ring-2 inset-ring-gold-metal" style={{ inset: worn }} />}
      {gold && <GoldCrown width={Math.round(px * 0.32)} className="absolute inset-x-0 mx-auto" style={{ top: -Math.round(px * 0.11) }} />}
      {seal && (
        <span className="absolute start-0 bottom-0 grid">
          <VerifiedBadge kind={seal} size={Math.max(14, Math.round(px * 0.3))} />
        </span>
      )}
      {online && <OnlineDot face={px} />}
    </span>
  )
}

function OnlineDot({ face }: { face: number }) {
  const t = useT()
  const size = clamp(face * 0.22, 8, 18)
  // The dot's centre is on the edge of the circle.
  const inset = Math.max(0, (face * (1 - Math.SQRT1_2) - size) / 2)
  return (
    <span
      role="img"
      aria-label={t('common.online')}
      className="absolute rounded-full bg-live ring-2 ring-ground"
      style={{ width: size, height: size, insetInlineEnd: inset, bottom: inset }}
    />
  )
}
