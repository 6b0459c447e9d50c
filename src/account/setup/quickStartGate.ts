import { useSyncExternalStore } from 'react'
import { useQuickStartStore } from '#/account/quickStartStore'
import { useSessionStore } from '#/core/session/sessionStore'
import { useProfileStore } from '../profileStore'

function subscribe(listener: () => void): () => void {
  const stops = [useSessionStore, useProfileStore, useQuickStartStore].map((store) => store.subscribe(listener))
  return () => {
    for (const stop of stops) stop()
  }
}

/** Whether the first steps may open for this user. Unknown until the account was read. */
export function canOpenQuickStart(): boolean {
  const { userId, guestAt } = useSessionStore.getState()
  return (userId !== null || guestAt !== null) && !useProfileStore.getState().done && !useQuickStartStore.getState().dismissed
}

/** Open for users with an incomplete profile, until they close it. */
export const quickStartGate = {
  subscribe,
  isOpen(): boolean {
    const { userId, guestAt, isNew } = useSessionStore.getState()
    const { forUser } = useProfileStore.getState()
    // A guest's profile belongs to their new account, even before that was read. A returning guest's account has a profile of its own.
    return canOpenQuickStart() && (userId === null || forUser === userId || (guestAt !== null && isNew !== null && forUser === null))
  },
}

/**
 * A user who signs in with a name, an age and a gender has completed the first steps before, even if they skipped some. Missing parts are
 * listed on their profile page.
 */
export function passFirstSteps({ user }: { user: { id: number; name: string; birth: object | null; gender: string | null } }): void {
  const isNewHere = useProfileStore.getState().forUser !== String(user.id)
  if (isNewHere && user.name && user.birth && user.gender) useQuickStartStore.getState().dismiss()
}

/** Keeps sheets and notices from opening above the first steps. */
export const useQuickStartAhead = (): boolean => useSyncExternalStore(subscribe, canOpenQuickStart)

export const useQuickStartOpen = (): boolean => useSyncExternalStore(subscribe, quickStartGate.isOpen)
