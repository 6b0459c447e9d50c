import { CircleCheck } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { BADGE_GROUPS } from '#/core/rules/badges'
import { Progress } from '#/ui/kit/screens/Progress'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { BadgeMedallion } from './BadgeMedallion'
import { useBadgeStore } from './badgeStore'
import { type BadgeDef, badgeProgress, isBadgeEarned } from './badges'
import { RarityChip } from './RarityChip'

interface BadgeSheetProps {
  badge: BadgeDef | null | undefined
  onClose: () => void
  /** The person whose profile is open hasn't earned the badge. */
  locked?: boolean
  /** Hides the user's own progress. */
  hideMine?: boolean
  footer?: ReactNode
}

/** One badge: how to earn it, and the user's progress. */
export function BadgeSheet({ badge, onClose, locked, hideMine = false, footer }: BadgeSheetProps) {
  // Keeps the content while the sheet closes.
  const [shown, setShown] = useState(badge)
  if (badge && badge !== shown) setShown(badge)
  const pick = usePick()
  return (
    <Sheet open={!!badge} onClose={onClose} title={shown ? pick(shown.name) : undefined}>
      {shown && (
        <div className="flex flex-col items-center gap-4 text-center">
          <BadgeMedallion badge={shown} size={136} locked={locked} />
          <div className="flex gap-2">
            <RarityChip rarity={shown.rarity} />
            <span className="tiny rounded-full bg-surface-2 px-2.5 py-1 text-ink-muted">{pick(BADGE_GROUPS[shown.group])}</span>
          </div>
          <Mine badge={shown} hidden={hideMine} />
          {footer}
        </div>
      )}
    </Sheet>
  )
}

function Mine({ badge, hidden }: { badge: BadgeDef; hidden: boolean }) {
  const t = useT()
  const pick = usePick()
  const { counts, earned } = useBadgeStore()
  const has = isBadgeEarned(earned, badge.id)
  return (
    <>
      <p className="body text-balance">{pick(has ? badge.won : badge.how)}</p>
      {!hidden && has && (
        <p className="small flex items-center gap-2 rounded-field bg-success-soft px-3.5 py-2.5 font-medium text-success">
          <CircleCheck size={18} aria-hidden="true" />
          {t('profile.badge.have')}
        </p>
      )}
      {!hidden && !has && (
        <div className="w-full text-start">
          <p className="small mb-1 text-ink-muted">{t('profile.badge.you')}</p>
          <BadgeBar badge={badge} counts={counts} earned={earned} />
        </div>
      )}
    </>
  )
}

interface BadgeBarProps extends Pick<ReturnType<typeof useBadgeStore.getState>, 'counts' | 'earned'> {
  badge: BadgeDef
}

/** The user's progress, with numbers if there is more than one step. */
export function BadgeBar({ badge, counts, earned }: BadgeBarProps) {
  const t = useT()
  const num = useNum()
  const { metric, target } = badge
  return (
    <div className="flex w-full items-center gap-3">
      <Progress aria-label={t('me.badges')} className="flex-1" value={badgeProgress(badge, counts, earned)} max={1} />
      {target > 1 && (
        <span className="tiny shrink-0 text-ink-muted tabular-nums">
          {t('me.badges.of', { n: num(Math.min(counts[metric] ?? 0, target)), all: num(target) })}
        </span>
      )}
    </div>
  )
}
