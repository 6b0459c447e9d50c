/*
 * Shows how many one-time missions are done, as text and as a bar, and below that either a note
 * that all are done or the rewards that are left. It keeps no state and relies on the numbers of
 * its caller.
 */
import { Check } from 'lucide-react'
import { useNum, useT } from '#/core/i18n/hooks'
import { RewardTiles } from '../RewardTiles'
import type { Reward } from '../reward'
import { Segments } from './Segments'

interface OnceProgressProps {
  done: number
  total: number
  /** The sum of all rewards that can still be earned. */
  left: readonly Reward[]
}

/**
 * A total of 0 needs care twice: the bar still gets one empty step, and the note is withheld,
 * because 0 of 0 would otherwise count as all done.
 */
export function OnceProgress({ done, total, left }: OnceProgressProps) {
  const t = useT()
  const num = useNum()
  return (
    <section className="rounded-card bg-surface p-4 shadow-elev-1">
      <header className="flex items-baseline justify-between gap-2">
        <h2 className="h2">{t('missions.once.door')}</h2>
        <span className="small text-ink-muted tabular-nums">{t('missions.count', { done: num(done), total: num(total) })}</span>
      </header>
      <Segments count={Math.max(1, total)} filled={done} className="mt-3" />
      {total > 0 && done >= total ? (
        <p className="mt-3 flex items-center gap-2 font-bold text-success">
          <Check size={18} aria-hidden="true" />
          {t('missions.once.allDone')}
        </p>
      ) : (
        left.length > 0 && (
          <>
            <p className="small mt-3 mb-2 text-ink-muted">{t('missions.once.total')}</p>
            <RewardTiles rewards={left} />
          </>
        )
      )}
    </section>
  )
}
