import { useProfileStore } from '#/account/profileStore'
import { useSessionStore } from '#/core/session/sessionStore'
import { useHasSession } from '#/core/session/tokens'

/** False while a user with an account waits for their profile and balances, on a new phone. */
export function useIsAccountRead(): boolean {
  const hasAccount = useHasSession()
  const userId = useSessionStore((session) => session.userId)
  return useProfileStore(({ forUser }) => forUser === userId || !hasAccount)
}
