/*
 * Renders a received or sent gift as a grid tile, with the other person's avatar on top. The tile
 * has two tap targets that are siblings, not nested buttons: the gift's button stretches over the
 * whole tile, and the avatar lies above it. The avatar's wrapper lets taps through to the gift,
 * and only the avatar itself takes them back.
 */
import { haptic } from '#/core/device/haptics'
import { usePick } from '#/core/i18n/hooks'
import { Photo } from '#/ui/identity/Photo'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { GiftTile } from './GiftTile'
import { giftById } from './gifts'
import type { GiftRecord } from './giftsStore'

interface AvatarLinkProps {
  userId: number | string
  src?: string | null
  fallback?: string | null
  label?: string
  className?: string
}

/** A small avatar that opens the person's profile. It can be placed on another element that reacts to taps. */
export function AvatarLink({ userId, src, fallback, label, className }: AvatarLinkProps) {
  const navigate = useNavigate()
  // Ids may come as strings. An empty string becomes 0 and a text becomes NaN, and neither passes
  // the check below.
  const id = Number(userId)
  const look = cn('soft:relative soft:block soft:size-5 rounded-full ring-2 ring-surface', className)
  const face = <Photo src={src} fallback={fallback} alt={label} tiny className="rounded-full" />
  // Without a positive numeric id there is no profile to open, so the same face is drawn without a
  // button.
  if (!(Number.isFinite(id) && id > 0)) return <span className={look}>{face}</span>
  return (
    <PlainButton
      aria-label={label}
      className={cn(look, 'hit transition-transform active:scale-90')}
      onClick={(event) => {
        // Keeps the tap from also triggering the element below the avatar, when that is an
        // ancestor.
        event.stopPropagation()
        haptic('select')
        navigate(`/u/${id}`)
      }}
    >
      {face}
    </PlainButton>
  )
}

/** A gift in a grid. */
export function GiftRecordTile({ rec, onOpen }: { rec: GiftRecord; onOpen: (rec: GiftRecord) => void }) {
  const pick = usePick()
  const gift = giftById(rec.gift)
  // A record can name a gift that the lookup doesn't find. Its tile is then left out.
  if (!gift) return null
  const name = pick(gift.name)
  return (
    <div className="relative flex min-w-0 flex-col items-center gap-1">
      <PlainButton
        aria-label={name}
        className="transition-transform duration-150 after:absolute after:inset-0 active:scale-95"
        feel="select"
        onClick={() => onOpen(rec)}
      >
        <GiftTile gift={gift} size={64} />
      </PlainButton>
      {rec.whoName && (
        <span className="pointer-events-none absolute inset-x-0 top-11 z-1 mx-auto flex w-17 justify-end">
          <AvatarLink
            userId={rec.who}
            src={rec.whoPhoto}
            fallback={rec.whoFallback}
            label={rec.whoName}
            className="pointer-events-auto size-5.5"
          />
        </span>
      )}
      <span aria-hidden="true" className="tiny line-clamp-2 w-full text-center text-ink-muted leading-tight">
        {name}
      </span>
    </div>
  )
}
