import { useNum } from '#/core/i18n/hooks'
import { cn } from '#/ui/kit/cn'
import { RewardChip } from './RewardChip'
import { type Reward, sortRewards } from './reward'

interface RewardChipsProps {
  rewards: readonly Reward[]
  /** How many rewards show. For the others there is only a number. */
  max?: number
  size?: number
  strong?: boolean
  /** If false, the rewards stay on one line, and what doesn't fit is cut off. */
  wrap?: boolean
}

export function RewardChips({ rewards, max = 2, size, strong, wrap = true }: RewardChipsProps) {
  const num = useNum()
  const sorted = sortRewards(rewards)
  const more = sorted.length - max
  return (
    <span className={cn('inline-flex min-w-0 items-center gap-x-2.5 gap-y-1', wrap ? 'flex-wrap' : 'overflow-hidden')}>
      {sorted.slice(0, max).map((reward, k) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two rewards may be equal
        <RewardChip key={k} reward={reward} size={size} strong={strong} />
      ))}
      {more > 0 && (
        <span dir="ltr" className="tiny font-medium text-ink-muted">
          +{num(more)}
        </span>
      )}
    </span>
  )
}
