import { type Translate, useNum, useT } from '#/core/i18n/hooks'
import { cn } from '#/ui/kit/cn'
import { RewardIcon } from './RewardChip'
import { type Reward, sortRewards } from './reward'

function labelOf({ kind, amount = 0 }: Reward, t: Translate, num: (value: number) => string): string {
  const n = { n: num(amount) }
  if (kind === 'coin') return t('reward.unit.coin', n)
  if (kind === 'gem') return t('reward.unit.gem', n)
  if (kind === 'goldDays') return t('reward.goldDays', n)
  if (kind === 'boost') return t('reward.minutes', n)
  return t(kind === 'promo' ? 'reward.promo' : 'reward.box')
}

/** Rewards in a grid with two columns. */
export function RewardTiles({ rewards }: { rewards: readonly Reward[] }) {
  const t = useT()
  const num = useNum()
  const sorted = sortRewards(rewards)
  if (!sorted.length) return null
  return (
    <ul className="grid grid-cols-2 gap-2">
      {sorted.map((reward, k) => (
        <li
          // biome-ignore lint/suspicious/noArrayIndexKey: two rewards may be equal
          key={k}
          className={cn(
            'flex min-h-11.5 items-center gap-2 rounded-field px-3 py-2 last:odd:col-span-2',
            reward.kind === 'goldDays' ? 'bg-gold-soft text-gold' : 'bg-fill',
          )}
        >
          <RewardIcon kind={reward.kind} size={26} />
          <span className="small min-w-0 truncate font-bold">{labelOf(reward, t, num)}</span>
        </li>
      ))}
    </ul>
  )
}
