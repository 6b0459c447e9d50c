import { memo } from 'react'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { ChestArt } from '#/rewards/ChestArt'
import { RewardChips } from '#/rewards/RewardChips'
import type { ChallengeStep } from './challengePaths'
import { StepBar } from './StepBar'

interface ChallengePathCardProps {
  done: number
  total: number
  /** The next milestone. */
  next: ChallengeStep | undefined
}

/** The user's progress on a path, and the next milestone. */
export const ChallengePathCard = memo(function ChallengePathCard({ done, total, next }: ChallengePathCardProps) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const finished = done >= total
  return (
    <section className="relative mt-4 rounded-card border border-gold-metal/45 bg-gold-soft p-4">
      <div className="flex items-start gap-3">
        <div className="min-w-0 flex-1">
          {(next || finished) && <p className="small font-medium text-gold">{t(finished ? 'challenges.sub' : 'challenges.next')}</p>}
          <h2 className="h2 line-clamp-2">
            {finished ? t('challenges.finished') : next ? pick(next.title) : t('challenges.left', { n: num(total - done) })}
          </h2>
          {next && !finished && (
            <div className="mt-1.5">
              <RewardChips rewards={next.reward} max={2} size={18} strong />
            </div>
          )}
        </div>
        <span className="-mt-9 -me-2 shrink-0 drop-shadow-lg">
          <ChestArt tier="violet" open={finished} size={112} />
        </span>
      </div>
      <div className="mt-3 flex items-center gap-3">
        <span className="small shrink-0 font-bold tabular-nums">{t('missions.count', { done: num(done), total: num(total) })}</span>
        <StepBar count={total} filled={done} className="flex-1" />
      </div>
    </section>
  )
})
