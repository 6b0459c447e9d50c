import { create } from 'zustand'
import { forgetWithOwner } from '#/lib/keptStore'
import type { GameMatch } from '../match/gameMatch'

/** A match that has begun while the user was busy elsewhere. They are asked whether they want to join. */
export const useMatchBegun = create<{ match: GameMatch | null }>(() => ({ match: null }))
forgetWithOwner(useMatchBegun)
