import { useEffect } from 'react'
import { useProfileStore } from '#/account/profileStore'
import { useQuickStartStore } from '#/account/quickStartStore'
import { useSessionStore } from '#/core/session/sessionStore'
import { usePendingActionStore } from '#/discovery/pendingActionStore'
import { goTo } from '#/notifications/navigateTo'
import { resumeInvite } from '#/rewards/invites/followInvite'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { hasEntered } from '../session/hasEntered'

/**
 * Opens a waiting link as soon as the user has entered and has finished or skipped the setup. It doesn't wait for a guest's account, which
 * may arrive while they are doing something else.
 */
export function PendingLink() {
  const navigate = useNavigate()
  const entered = useSessionStore(hasEntered)
  const known = useProfileStore((profile) => profile.done)
  const later = useQuickStartStore((quickStart) => quickStart.dismissed)
  const ready = (known || later) && entered
  useEffect(() => {
    const route = ready && usePendingActionStore.getState().takeRoute()
    if (!route) return
    goTo(navigate, route, { replace: true })
    resumeInvite()
  }, [ready, navigate])
  return null
}
