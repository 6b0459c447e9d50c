import { useSyncExternalStore } from 'react'
import { useQuickStartStore } from '#/account/quickStartStore'
import { useSessionStore } from '#/core/net/sessionStore'
import { useProfileStore } from '#/people/profileStore'

/** Open for who has entered and whose profile isn't finished, until they close it. */
export const quickStartGate = {
  subscribe(listener: () => void): () => void {
    const stops = [useSessionStore, useProfileStore, useQuickStartStore].map((store) => store.subscribe(listener))
    return () => {
      for (const stop of stops) stop()
    }
  },
  isOpen(): boolean {
    const { userId, guestAt } = useSessionStore.getState()
    const { done, forUser } = useProfileStore.getState()
    // Before the account was read, nobody knows what is missing.
    const isTheirs = userId === null || forUser === userId
    return (userId !== null || guestAt !== null) && isTheirs && !done && !useQuickStartStore.getState().dismissed
  },
}

export const useQuickStartOpen = (): boolean => useSyncExternalStore(quickStartGate.subscribe, quickStartGate.isOpen)
