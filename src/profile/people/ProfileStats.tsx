import { Eye, Heart, Users } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import type { Person } from '#/people/person'
import { type Stat, StatRow } from '#/ui/kit/lists/StatRow'

interface ProfileStatsProps {
  person: Person
  /** One more value beside the counts. */
  more?: Stat
  className?: string
}

/** A person's counts of views, friends and likes. */
export function ProfileStats({ person: { counts }, more, className }: ProfileStatsProps) {
  const t = useT()
  const stats: Stat[] = [
    { label: t('profile.stats.views'), value: counts?.views ?? '–', icon: <Eye size={13} /> },
    { label: t('profile.stats.friends'), value: counts?.friends ?? '–', icon: <Users size={13} /> },
    { label: t('profile.stats.likes'), value: counts?.likes ?? '–', icon: <Heart size={13} /> },
  ]
  return <StatRow stats={more ? [...stats, more] : stats} className={className} />
}
