import { useEffect } from 'react'
import { useNavigate } from 'react-router'
import { useQuickStartStore } from '#/account/quickStartStore'
import { useSessionStore } from '#/core/net/sessionStore'
import { usePendingActionStore } from '#/discovery/pendingActionStore'
import { goTo } from '#/notifications/navigateTo'
import { useProfileStore } from '#/people/profileStore'

/** The link that waited opens once its person has entered and is set up, or has put that off. */
export function HeldLink() {
  const navigate = useNavigate()
  const userId = useSessionStore((session) => session.userId)
  const known = useProfileStore((profile) => profile.done)
  const later = useQuickStartStore((quickStart) => quickStart.dismissed)
  const ready = (known || later) && !!userId
  useEffect(() => {
    const route = ready && usePendingActionStore.getState().takeRoute()
    if (route) goTo(navigate, route, { replace: true })
  }, [ready, navigate])
  return null
}
