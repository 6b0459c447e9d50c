import { useNum, useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { formatBoostBadge } from './boostTime'
import './boost.css'

const STAR =
  'M12 2.2c.5 0 .9.3 1.1.7l2.5 5.3 5.8.8c1 .2 1.4 1.4.7 2.1l-4.2 4.1 1 5.8c.2 1-.9 1.8-1.8 1.3L12 19.6l-5.1 2.7c-.9.5-2-.3-1.8-1.3l1-5.8-4.2-4.1c-.7-.7-.3-1.9.7-2.1l5.8-.8 2.5-5.3c.2-.4.6-.7 1.1-.7z'

/** The rounded star, the symbol of a boost. */
export const StarIcon = ({ size = 22, className }: { size?: number; className?: string }) => (
  <svg viewBox="0 0 24 24" width={size} height={size} aria-hidden="true" className={className}>
    <path d={STAR} fill="currentColor" />
  </svg>
)

const RAYS = Array.from({ length: 8 }, (_, k) => 15 + k * 45)

interface StarSealProps {
  /** With it, the seal is a button. */
  onTap?: () => void
  /** A new value replays the sparks. */
  pulse?: number
}

/** The golden seal on the card of a person with a boost. */
export function StarSeal({ onTap, pulse = 0 }: StarSealProps) {
  const t = useT()
  const art = (
    <>
      <StarIcon size={24} />
      <span key={pulse} aria-hidden="true" className="star-sparks">
        <i />
        {RAYS.map((turn) => (
          <i key={turn} style={{ rotate: `${turn}deg` }} />
        ))}
      </span>
    </>
  )
  if (!onTap)
    return (
      <span aria-hidden="true" className="star-seal">
        {art}
      </span>
    )
  return (
    <PlainButton
      data-still
      aria-label={t('around.starred')}
      className="star-seal is-button"
      onClick={(event) => {
        event.stopPropagation()
        onTap()
      }}
    >
      {art}
    </PlainButton>
  )
}

/** A golden glow around a card. `sweep` sends a highlight around it once. */
export const StarRim = ({ sweep = false, dim = false }: { sweep?: boolean; dim?: boolean }) => (
  <span aria-hidden="true" className={cn('star-rim', dim && 'is-dim')}>
    {sweep && <span className="star-sweep" />}
  </span>
)

/** A highlight that moves across the card. */
export const StarFoil = () => <span aria-hidden="true" className="star-foil" />

/** Shows that a person has a boost, or the minutes that are left of it. */
export function StarBadge({ left }: { left?: number }) {
  const t = useT()
  const num = useNum()
  return (
    <span className="tiny inline-flex items-center gap-1 rounded-full bg-gold-soft px-2 py-0.5 font-bold text-gold">
      <StarIcon size={12} />
      {left === undefined ? t('around.starred') : formatBoostBadge(left, num, t)}
    </span>
  )
}
