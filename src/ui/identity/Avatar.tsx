import { cn } from '#/ui/kit/cn'
import { AuraRing, auraWidth } from './AuraRing'
import { Face } from './Face'

const SIZES = { xs: 24, sm: 32, md: 44, lg: 64, xl: 108 } as const

interface AvatarProps {
  src?: string | null
  /** What the picture says to those who don't see it. */
  name?: string
  /** The address of a drawn face, for when there is no photo. */
  avatar?: string | null
  size?: keyof typeof SIZES | number
  /** A ring of this colour, apart from the picture. */
  frame?: string
  /** The kind of the worn aura. */
  aura?: string | null
  /** Shows a dot when it is known. */
  online?: boolean
  className?: string
}

export function Avatar({ src, name, avatar, size = 'md', frame, aura, online, className }: AvatarProps) {
  const px = typeof size === 'number' ? Math.round(size) : SIZES[size]
  const dot = Math.max(8, px * 0.22)
  return (
    <span className={cn('soft:relative inline-block shrink-0', className)} style={{ width: px, height: px }}>
      <span
        className="absolute inset-0 overflow-hidden rounded-full bg-surface-2"
        style={{ boxShadow: frame && `0 0 0 2px var(--kv-bg), 0 0 0 4px ${frame}` }}
      >
        <Face src={src} avatar={avatar} name={name} />
      </span>
      {aura && <AuraRing kind={aura} width={auraWidth(px)} />}
      {online !== undefined && (
        <span
          role="img"
          aria-label={online ? 'آنلاین' : 'آفلاین'}
          className={`absolute end-0 bottom-0 rounded-full ring-2 ring-bg ${online ? 'bg-live' : 'bg-ink-faint'}`}
          style={{ width: dot, height: dot }}
        />
      )}
    </span>
  )
}
