import type { CSSProperties, ReactNode } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { levelOf, TOP_LEVEL, xpForLevel } from '#/rewards/level/progressStore'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { LevelBadge } from '#/ui/kit/pictures/LevelBadge'
import './end.css'

interface LevelCardProps {
  xp: number
  /** The player has just reached this level. */
  reached?: boolean
  /** The level and progress to display during the animation. */
  shown?: { level: number; share: number; ms: number }
  /** The gained XP, shown at the end of the row. */
  gain?: ReactNode
  /** Without its own card, for use inside another one. */
  bare?: boolean
}

/** A player's level, and the progress towards the next one. */
export function LevelCard({ xp, reached = false, shown, gain, bare = false }: LevelCardProps) {
  const t = useT()
  const num = useNum()
  const { level, into, need } = levelOf(xp)
  const { level: badge, share, ms } = shown ?? { level, share: into / need, ms: 0 }
  const body = (
    <>
      <div className="flex items-center gap-3">
        <span key={badge} className={cn(shown && badge === level && reached && 'end-level-pop')}>
          <LevelBadge level={badge} size={46} />
        </span>
        <span className="min-w-0 flex-1">
          <b className="h3 block">{t(reached ? 'quiz.levelUp' : 'quiz.level', { n: num(level) })}</b>
          <span className="small block text-ink-muted">
            {level >= TOP_LEVEL ? t('quiz.maxed') : t('quiz.toNext', { n: num(Math.max(0, xpForLevel(level + 1) - xp)) })}
          </span>
        </span>
        {gain}
      </div>
      <div className="end-bar mt-2.5">
        <span
          style={
            { '--fill': `${ms}ms`, transform: `translateX(calc(${(Math.min(1, share) - 1) * 100}% * var(--kv-mirror)))` } as CSSProperties
          }
        />
      </div>
    </>
  )
  return bare ? <div>{body}</div> : <Card className="rounded-[24px] px-4 py-3">{body}</Card>
}
