import { create } from 'zustand'
import { onUserLeft } from '#/core/storage/persistedStore'

const useTurns = create(() => ({ turn: 0 }))
onUserLeft((isSameUser) => {
  // A guest who takes their data into a new account is the same user.
  if (!isSameUser) useTurns.setState(({ turn }) => ({ turn: turn + 1 }))
})

/**
 * Changes when another user signs in. Use it as the `key` of components that stay mounted, so that they don't keep the previous user's
 * data.
 */
export const useSessionKey = (): number => useTurns(({ turn }) => turn)
