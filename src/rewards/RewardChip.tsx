/*
 * Shows a reward as a picture with a short label. The kind decides both: coins and gems have their
 * own art and an amount of currency, a box is a small wooden chest, and the rest use a common
 * icon. `RewardIcon` can also stand alone, with a label of the caller's.
 */
import { type Translate, useNum, useT } from '#/core/i18n/hooks'
import { cn } from '#/ui/kit/cn'
import { CurrencyAmount } from '#/ui/kit/currency/CurrencyAmount'
import { CoinArt, DiamondArt } from '#/ui/kit/currency/CurrencyArt'
import { ChestSvg } from './ChestSvg'
import { RewardKindIcon } from './RewardKindIcon'
import type { Reward, RewardKind } from './reward'

/** The picture of a reward. Coins and gems fly from here to the wallet (`walletFlight.ts`). */
export function RewardIcon({ kind, size }: { kind: RewardKind; size: number }) {
  if (kind === 'coin' || kind === 'gem')
    return (
      <span data-kv-fly={kind} className="inline-flex shrink-0">
        {kind === 'coin' ? <CoinArt size={size} /> : <DiamondArt size={size} />}
      </span>
    )
  if (kind === 'box') return <ChestSvg tier="wood" size={size + 2} />
  // The size is adjusted for each kind: at 20, the icon for gold days gets 22 and the others get
  // 16.
  return <RewardKindIcon kind={kind} size={kind === 'goldDays' ? size + 2 : size - 4} />
}

/**
 * A missing amount counts as 0. `RewardChip` handles coins and gems itself, so the plain number at
 * the end is for the remaining kinds.
 */
function labelOf({ kind, amount = 0 }: Reward, t: Translate, num: (value: number) => string): string {
  if (kind === 'boost') return t('reward.minutes', { n: num(amount) })
  if (kind === 'goldDays') return t('reward.days', { n: num(amount) })
  if (kind === 'promo') return t('reward.promo')
  return kind === 'box' ? t('reward.box') : num(amount)
}

interface RewardChipProps {
  reward: Reward
  /** The size of the picture, in px. */
  size?: number
  /**
   * Larger, bold text in the main color instead of the muted one.
   */
  strong?: boolean
}

export function RewardChip({ reward, size = 20, strong = false }: RewardChipProps) {
  const t = useT()
  const num = useNum()
  return (
    <span className="inline-flex min-w-0 items-center gap-1">
      <RewardIcon kind={reward.kind} size={size} />
      <span className={cn('truncate tabular-nums', strong ? 'small font-bold text-ink' : 'tiny font-medium text-ink-muted')}>
        {reward.kind === 'coin' || reward.kind === 'gem' ? (
          <CurrencyAmount currency={reward.kind} value={reward.amount ?? 0} />
        ) : (
          labelOf(reward, t, num)
        )}
      </span>
    </span>
  )
}
