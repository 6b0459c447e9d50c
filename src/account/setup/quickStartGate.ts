import { useSyncExternalStore } from 'react'
import { useQuickStartStore } from '#/account/quickStartStore'
import { useSessionStore } from '#/core/net/sessionStore'
import { useProfileStore } from '#/people/profileStore'

function subscribe(listener: () => void): () => void {
  const stops = [useSessionStore, useProfileStore, useQuickStartStore].map((store) => store.subscribe(listener))
  return () => {
    for (const stop of stops) stop()
  }
}

/** Whoever has entered may have the first steps before them. Before the account was read, nobody knows. */
function mayOpen(): boolean {
  const { userId, guestAt } = useSessionStore.getState()
  return (userId !== null || guestAt !== null) && !useProfileStore.getState().done && !useQuickStartStore.getState().dismissed
}

/** Open for who has entered and whose profile isn't finished, until they close it. */
export const quickStartGate = {
  subscribe,
  isOpen(): boolean {
    const { userId } = useSessionStore.getState()
    return mayOpen() && (userId === null || useProfileStore.getState().forUser === userId)
  },
}

/**
 * Who comes to this phone with a name, an age and a gender has been through the first steps before, however much they have left out: what
 * is still missing waits on their page.
 */
export function passFirstSteps({ user }: { user: { id: number; name: string; birth: object | null; gender: string | null } }): void {
  const isNewHere = useProfileStore.getState().forUser !== String(user.id)
  if (isNewHere && user.name && user.birth && user.gender) useQuickStartStore.getState().dismiss()
}

/** Nothing comes up by itself meanwhile: it would lie over them. */
export const useQuickStartAhead = (): boolean => useSyncExternalStore(subscribe, mayOpen)

export const useQuickStartOpen = (): boolean => useSyncExternalStore(subscribe, quickStartGate.isOpen)
