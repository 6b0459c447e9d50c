import { useNum, useT } from '#/core/i18n/hooks'
import { formatMonthYear } from '#/core/text/monthYear'
import type { Person } from '#/people/person'
import { LevelBadge } from '#/ui/kit/pictures/LevelBadge'

/** A person's level, and when they joined. */
export function Membership({ person: { level, joinedAt } }: { person: Person }) {
  const t = useT()
  const num = useNum()
  if (level === undefined && !joinedAt) return null
  const parts = [
    level !== undefined && t('profile.level', { n: num(level) }),
    joinedAt && t('profile.since', { when: formatMonthYear(joinedAt) }),
  ]
  return (
    <p className="small flex items-center gap-1.5 text-ink-muted">
      {level !== undefined && <LevelBadge level={level} size={24} showNumber={false} />}
      {parts.filter(Boolean).join(' · ')}
    </p>
  )
}
