/*
 * Renders nothing and acts only through its effect: once `ready` turns true, it takes the parked
 * route from the pending action store and navigates there. AppRoot's HoldRoute is what parks such
 * a link.
 */
import { useEffect } from 'react'
import { useQuickStartStore } from '#/account/quickStartStore'
import { useSessionStore } from '#/core/net/sessionStore'
import { usePendingActionStore } from '#/discovery/pendingActionStore'
import { useNavigate } from '#/lib/useNavigate'
import { goTo } from '#/notifications/navigateTo'
import { useProfileStore } from '#/people/profileStore'

/** Opens a waiting link after the user has signed in and has finished or skipped the setup. */
export function HeldLink() {
  const navigate = useNavigate()
  const userId = useSessionStore((session) => session.userId)
  const known = useProfileStore((profile) => profile.done)
  const later = useQuickStartStore((quickStart) => quickStart.dismissed)
  const ready = (known || later) && !!userId
  useEffect(() => {
    // While `ready` is false, `&&` stops before `takeRoute`, so the link stays parked until
    // sign-in and setup are settled.
    const route = ready && usePendingActionStore.getState().takeRoute()
    if (route) goTo(navigate, route, { replace: true })
  }, [ready, navigate])
  return null
}
