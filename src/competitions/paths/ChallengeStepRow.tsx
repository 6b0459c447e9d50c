import { Check, Gift } from 'lucide-react'
import { memo } from 'react'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { RewardChips } from '#/rewards/RewardChips'
import { ToyArt } from '#/rewards/ToyArt'
import { Button } from '#/ui/kit/buttons/Button'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { TONES } from '#/ui/kit/tones'
import { challengeKindOf, challengeToy } from './challengeLooks'
import type { ChallengeStep } from './challengePaths'
import { StepBar } from './StepBar'

const MAX_PARTS = 5

interface ChallengeStepRowProps {
  step: ChallengeStep
  ready: boolean
  at: number
  busy: boolean
  onClaim: (step: ChallengeStep) => void
}

/** A step that is unfinished, or whose reward can be claimed. */
export const ChallengeStepRow = memo(function ChallengeStepRow({ step, ready, at, busy, onClaim }: ChallengeStepRowProps) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const { target, node, reward, title, id, metric } = step
  const { icon: Icon, tone, label } = challengeKindOf(metric)
  const parts = Math.min(target, MAX_PARTS)
  return (
    <Card premium={node} data-kv-row={id} className={cn(TONES[tone], 'flex flex-col gap-2 p-3', ready && 'border-gold-metal')}>
      <div className="flex items-start justify-between gap-2">
        <span className="-mt-6 drop-shadow-lg">
          <ToyArt
            src={challengeToy(metric)}
            size={56}
            fallback={
              <IconTile tone={tone}>
                <Icon size={19} />
              </IconTile>
            }
          />
        </span>
        <RewardChips rewards={reward} max={2} size={16} strong={node} />
      </div>
      <h3 className="h3 line-clamp-3 flex-1">{pick(title)}</h3>
      {target > 1 ? (
        <div className="flex items-center gap-2">
          <span className={cn('tiny shrink-0 font-medium tabular-nums', ready ? 'text-gold' : 'text-ink-muted')}>
            {t('missions.count', { done: num(at), total: num(target) })}
          </span>
          <StepBar
            count={parts}
            filled={ready ? parts : Math.floor((at / target) * parts)}
            fill={ready ? undefined : 'bg-tone'}
            className="flex-1"
          />
        </div>
      ) : (
        <span className="tiny font-medium text-tone">{t(label)}</span>
      )}
      {ready && (
        <Button variant="gold" size="sm" block loading={busy} icon={<Gift size={16} aria-hidden="true" />} onClick={() => onClaim(step)}>
          {t('challenges.claim')}
        </Button>
      )}
    </Card>
  )
})

/** A step whose reward was claimed. */
export const ClaimedStepRow = memo(function ClaimedStepRow({ step }: { step: ChallengeStep }) {
  const t = useT()
  const pick = usePick()
  return (
    <div className="flex min-h-12 items-center gap-2.5 px-3 py-2">
      <Check size={18} strokeWidth={2.5} aria-hidden="true" className="shrink-0 text-success" />
      <span className="small min-w-0 flex-1 truncate">{pick(step.title)}</span>
      <RewardChips rewards={step.reward} max={2} size={14} wrap={false} />
      <span className="tiny shrink-0 font-medium text-success">{t('missions.taken')}</span>
    </div>
  )
})
