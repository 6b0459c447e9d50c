import { create } from 'zustand'
import { resetPerUser } from '#/lib/persistedStore'
import type { GameMatch } from '../match/gameMatch'

/** A match that has begun while the user was busy elsewhere. They are asked whether they want to join. */
export const useMatchBegun = create<{ match: GameMatch | null }>(() => ({ match: null }))
resetPerUser(useMatchBegun)
