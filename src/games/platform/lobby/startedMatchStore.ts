import { create } from 'zustand'
import { resetPerUser } from '#/core/storage/persistedStore'
import type { GameMatch } from '../match/gameMatch'

/** A match that has begun while the user was busy elsewhere. They are asked whether they want to join. */
export const useStartedMatch = create<{ match: GameMatch | null }>(() => ({ match: null }))
resetPerUser(useStartedMatch)
