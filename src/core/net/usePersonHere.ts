import { create } from 'zustand'
import { onOwnerLeft } from '#/lib/keptStore'

const useTurns = create(() => ({ turn: 0 }))
onOwnerLeft((along) => {
  // Whoever takes their things along is the same person, a guest who now has an account.
  if (!along.length) useTurns.setState(({ turn }) => ({ turn: turn + 1 }))
})

/** Another number for whoever enters next: the `key` of what stays mounted and would go on with what it has read for the one before. */
export const usePersonHere = (): number => useTurns(({ turn }) => turn)
