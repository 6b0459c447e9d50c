import { Check } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import { followPerson } from '#/people/followPerson'
import { useFollowRelation } from '#/people/followStore'
import { Button } from '#/ui/kit/buttons/Button'
import type { NotificationActor } from './notificationItem'

/** Follows a new follower back. */
export function FollowBackButton({ actor, onDone }: { actor: NotificationActor; onDone: () => void }) {
  const t = useT()
  const relation = useFollowRelation(actor.id)
  if (relation !== 'none')
    return (
      <span className="tiny flex shrink-0 items-center gap-1 text-ink-muted">
        <Check size={14} aria-hidden="true" />
        {t(relation === 'friends' ? 'profile.follow.friends' : 'notifications.act.following')}
      </span>
    )
  return (
    <Button
      variant="tonal"
      size="sm"
      className="z-1"
      onClick={() => {
        void followPerson({ id: actor.id, name: actor.name, photos: actor.avatar ? [actor.avatar] : [] })
        onDone()
      }}
    >
      {t('notifications.act.follow')}
    </Button>
  )
}
