import { create } from 'zustand'
import { forgetWithOwner } from '#/lib/keptStore'
import type { GameMatch } from '../match/gameMatch'

/** A match that has begun while the person is busy with something else: they are asked whether they come. */
export const useMatchBegun = create<{ match: GameMatch | null }>(() => ({ match: null }))
forgetWithOwner(useMatchBegun)
