import { Clock, Crown, Gift } from 'lucide-react'
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { useNow } from '#/core/clock/useNow'
import { haptic } from '#/core/device/haptics'
import { usePerfMode } from '#/core/device/perfMode'
import { useLocale, useNum, usePick, useT } from '#/core/i18n/hooks'
import { retryUntilSuccess } from '#/core/net/connection/retry'
import { FAILURE_TEXTS, isTemporary } from '#/core/net/request/failure'
import { playSfx } from '#/core/sound/sfx'
import { clockDigits } from '#/core/text/durations'
import { daysUntil, HOUR } from '#/lib/time'
import { celebrate } from '#/ui/kit/animation/celebrate'
import { Button } from '#/ui/kit/buttons/Button'
import { cn } from '#/ui/kit/cn'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { isPlaying } from '#/ui/navigation/interruptions/kinds'
import { useSheetQueue } from '#/ui/navigation/interruptions/whenFree'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { useWalletStore } from '../walletStore'
import { RewardTicket } from './RewardTicket'
import { loadRewardCards, markRewardCardSeen, type RewardCard, scratchRewardCard, useRewardCardsStore } from './rewardCards'
import { useNowTicker } from './useNowTicker'

const ERROR = {
  ...FAILURE_TEXTS,
  offline: 'reward.failed',
  unsure: 'reward.unsure',
  card_expired: 'reward.expired',
  card_not_found: 'reward.gone',
} as const

/** Texts that say why the user got the card. */
const WORDS = {
  ending: { eyebrow: 'reward.eyebrow.ending', title: 'reward.title.ending', why: 'reward.why.ending' },
  active: { eyebrow: 'reward.eyebrow', title: 'reward.title.active', why: 'reward.why.active' },
  new: { eyebrow: 'reward.eyebrow.new', title: 'reward.title.new', why: 'reward.why.new' },
  manual: { eyebrow: 'reward.eyebrow', title: 'reward.title.manual', why: null },
} as const

/** Shows the open reward card. */
export function RewardCardSheet() {
  const { cards, open, hide } = useRewardCardsStore()
  const card = cards.find(({ id }) => id === open) ?? null
  /** Keeps the content while the sheet closes. */
  const [shown, setShown] = useState(card)
  if (card && card !== shown) setShown(card)
  const hasMatch = useSheetQueue(isPlaying)
  // The sheet doesn't cover a match that begins meanwhile, but returns after it.
  const isOpen = card !== null && !hasMatch
  useEffect(() => {
    if (card) markRewardCardSeen(card.id)
  }, [card])
  return shown && <CardSheet key={shown.id} card={shown} open={isOpen} onClose={hide} />
}

function CardSheet({ card, open, onClose }: { card: RewardCard; open: boolean; onClose: () => void }) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const navigate = useNavigate()
  const lite = usePerfMode() === 'lite'
  const goldUntil = useWalletStore(({ gold, goldUntil }) => (gold ? goldUntil : null))
  /** `won`: the server has opened the card, and the user is still to see it. */
  const [phase, setPhase] = useState<'idle' | 'opening' | 'won'>('idle')
  const { id, state, segment, prize, code } = card
  const isNew = state === 'new'
  const uncovered = !isNew || phase !== 'idle'
  const words = WORDS[segment]
  const now = useNow(HOUR, goldUntil)
  const days = goldUntil ? { n: num(Math.max(1, daysUntil(goldUntil, now))) } : undefined
  /** The membership may have ended since the card was issued. */
  const isTrue = segment !== 'ending' || days
  const why = prize.note ? pick(prize.note) : words.why && isTrue && t(words.why, days)

  // A match may have covered the sheet meanwhile.
  useEffect(() => {
    if (phase !== 'won' || !open) return
    setPhase('idle')
    haptic('reward')
    playSfx('reward')
    celebrate('stars')
  }, [phase, open])

  async function openCard(): Promise<void> {
    if (!isNew || phase === 'opening') return
    setPhase('opening')
    const outcome = await scratchRewardCard(id)
    setPhase(outcome.ok ? 'won' : 'idle')
    if (outcome.ok) return
    // The card may have expired, or it is open, and the time of its code runs.
    if (!isTemporary(outcome.why)) void retryUntilSuccess(() => loadRewardCards(true))
    haptic('error')
    const title = t(ERROR[outcome.why])
    pushAlert({ id: 'reward-scratch', tone: 'danger', ms: 3200, title })
  }

  function renderFooter(): ReactNode {
    if (isNew)
      return (
        <Button variant="gold" size="lg" block loading={phase === 'opening'} onClick={openCard}>
          {t('reward.open')}
        </Button>
      )
    const toWallet = () => {
      onClose()
      navigate('/settings/wallet')
    }
    return (
      <Button size="lg" block onClick={state === 'landed' ? toWallet : onClose}>
        {t(state === 'landed' ? 'reward.wallet' : 'common.close')}
      </Button>
    )
  }

  const Icon = segment === 'ending' ? Crown : Gift
  return (
    // While the card is being opened, only the response closes the sheet, because the time of a code runs from then on.
    <Sheet open={open} onClose={() => phase === 'opening' || onClose()} title={t(words.title)} header={null} footer={renderFooter()}>
      <div className="flex flex-col items-center text-center">
        <span
          className={cn(
            'small inline-flex h-8 items-center gap-1.5 rounded-full px-3 font-bold',
            segment === 'ending' ? 'bg-danger-soft text-danger' : 'bg-brand-soft text-brand',
          )}
        >
          <Icon size={15} aria-hidden="true" />
          {t(isTrue ? words.eyebrow : 'reward.eyebrow', days)}
        </span>
        <h2 className="h1 mt-2">{t(words.title)}</h2>
        {why && <p className="text-ink-muted">{why}</p>}
        <div className="mt-4 w-full">
          <RewardTicket card={card} uncovered={uncovered} lite={lite} onReveal={openCard} />
        </div>
        <div className="mt-3 min-h-11">
          {state === 'running' && code && <RewardCountdown card={card} />}
          {!uncovered && (
            <p className="small text-ink-muted">
              {t('reward.hint.scratch')}
              {/* For other prizes, the ticket itself says where they go. */}
              {prize.kind === 'code' && <b className="block text-ink">{t('reward.hint.code', { n: num(card.minutes) })}</b>}
            </p>
          )}
          {state === 'used' && <p className="text-ink-muted">{t('reward.used')}</p>}
          {state === 'expired' && <p className="text-ink-muted">{t('reward.expired')}</p>}
        </div>
      </div>
    </Sheet>
  )
}

/** How long a code is still valid. At the end, the cards are reloaded for their new state. */
function RewardCountdown({ card: { endsAt } }: { card: RewardCard }) {
  const t = useT()
  const locale = useLocale()
  const now = useNowTicker(true)
  const seconds = Math.ceil(Math.max(0, (endsAt ?? 0) - now) / 1000)
  const isOver = useEffectEvent(() => seconds === 0)
  useEffect(() => {
    if (now && isOver()) void loadRewardCards(true)
  }, [now])
  return (
    <span className="h3 inline-flex min-h-11 items-center gap-2 rounded-full bg-danger-soft px-4 text-danger">
      <Clock size={18} aria-hidden="true" />
      {t('reward.clock')}
      <span dir="ltr" className="tabular-nums">
        {clockDigits([Math.floor(seconds / 60), seconds % 60], locale, true)}
      </span>
    </span>
  )
}
