import { Check, UserPlus, Users } from 'lucide-react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'
import { followPerson } from './followPerson'
import { useFollowRelation, useFollowStore } from './followStore'
import type { Person } from './person'

const LOOKS = {
  none: { label: 'profile.follow.do', Icon: UserPlus },
  following: { label: 'profile.follow.on', Icon: Check },
  friends: { label: 'profile.follow.friends', Icon: Users },
} as const

interface FollowButtonProps {
  person: Person
  size?: 'sm' | 'md'
  className?: string
}

/** Follows or unfollows a person. */
export function FollowButton({ person, size = 'md', className }: FollowButtonProps) {
  const t = useT()
  const relation = useFollowRelation(person.id)
  const follows = relation !== 'none'
  const { label, Icon } = LOOKS[relation]
  return (
    <Button
      size={size}
      variant={follows ? 'secondary' : 'primary'}
      aria-pressed={follows}
      icon={<Icon size={size === 'sm' ? 16 : 18} aria-hidden="true" />}
      className={className}
      onClick={() => {
        if (!follows) return void followPerson(person)
        haptic('light')
        void useFollowStore.getState().unfollow(person.id)
      }}
    >
      {t(label)}
    </Button>
  )
}
