import { Gift, Heart, Lock, Undo2, X } from 'lucide-react'
import { usePick, useT } from '#/core/i18n/hooks'
import type { Person } from '#/people/person'
import { GiftButtonArt } from '#/rewards/gifts/GiftButtonArt'
import { RoundButton } from '#/ui/kit/buttons/RoundButton'
import type { Decision } from './cardGesture'
import { useCardGift } from './useCardGift'

interface DeckActionBarProps {
  /** Identifies the top card. The second tap of a double tap doesn't decide on the next one, which the user hasn't seen. */
  card: string | number | undefined
  onUndo: () => void
  onDecide: (decision: Exclude<Decision, 'gift'>) => void
  canUndo: boolean
  /** Undo is only for gold members. */
  locked?: boolean
  onLock?: () => void
  /** The recipient of the gift. */
  giftFor: Person | null
  /** Receives the id of the gift that the button shows. */
  onGift: (gift: string | null) => void
}

/** The swipe actions as buttons on the card's lower edge. */
export function DeckActionBar({ card, onUndo, onDecide, canUndo, locked = false, onLock = onUndo, giftFor, onGift }: DeckActionBarProps) {
  const t = useT()
  const pick = usePick()
  const gift = useCardGift(giftFor)
  const shut = locked && canUndo
  return (
    <div className="deck-actions">
      <RoundButton
        size="sm"
        tone="gold"
        label={t(shut ? 'around.undo.locked' : 'around.undo')}
        disabled={!canUndo}
        mark={shut && <Lock size={10} strokeWidth={2.6} />}
        onClick={shut ? onLock : onUndo}
      >
        <Undo2 size={22} strokeWidth={2.4} />
      </RoundButton>
      <RoundButton data-does="pass" data-fresh={card} label={t('around.pass')} onClick={() => onDecide('pass')}>
        <X size={26} strokeWidth={2.6} />
      </RoundButton>
      <RoundButton
        data-does="like"
        data-fresh={card}
        look="filled"
        tone="love"
        size="lg"
        label={t('around.like')}
        className="like-button"
        onClick={() => onDecide('like')}
      >
        <Heart size={32} fill="currentColor" />
      </RoundButton>
      <RoundButton
        data-does="gift"
        size="sm"
        label={gift ? `${t('around.gift')} — ${pick(gift.name)}` : t('around.gift')}
        onClick={() => onGift(gift?.id ?? null)}
      >
        {gift ? <GiftButtonArt now={{ gift, wish: false }} /> : <Gift size={22} />}
      </RoundButton>
    </div>
  )
}
