/*
 * Draws the star button in one of three states: running boost, waiting gift, or neither. A running
 * boost takes precedence and shows its minutes as a badge. Only without one does a gift get its
 * countdown and bubble from RailSay. A tap does the same in each state, because becomeStar itself
 * decides what to open or explain.
 */
import { useNum, useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { useMirrorGift } from '../mirrorStore'
import { becomeStar } from './becomeStar'
import { formatBoostBadge, formatBoostSpan } from './boostTime'
import { useBoostMinutesLeft } from './countdown'
import { RailSay } from './RailSay'
import { StarIcon } from './StarPieces'

/** The user's star, beside the cards and on the radar. It glows during a boost, and opens it. */
export function StarButton() {
  const t = useT()
  const num = useNum()
  // Rounded up, so the last seconds of a boost still count as 1. It is 0 without a boost, which
  // switches the label, colors and badge together.
  const minutesLeft = useBoostMinutesLeft()
  const gift = useMirrorGift()
  return (
    <PlainButton
      aria-label={minutesLeft ? t('boostLive.title') : t('boost.title')}
      className={cn(
        'relative grid size-11.5 place-items-center rounded-full transition-transform duration-150 ease-kv active:scale-90',
        minutesLeft ? 'bg-brand text-on-brand shadow-glow-brand' : 'glass text-brand',
      )}
      feel="select"
      onClick={() => void becomeStar()}
    >
      <StarIcon />
      {minutesLeft > 0 && (
        <span className="tiny absolute -end-1.5 -top-1 rounded-full bg-gold-bright px-1.5 font-bold text-on-gold">
          {formatBoostBadge(minutesLeft, num, t)}
        </span>
      )}
      {!minutesLeft && gift && (
        <RailSay
          sayKey={`mirror:${gift.endsAt}`}
          endsAt={gift.endsAt}
          icon={<StarIcon size={18} />}
          value={formatBoostSpan(gift.minutes, num, t)}
          label={t('rail.say.star')}
        />
      )}
    </PlainButton>
  )
}
