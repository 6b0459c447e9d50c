import { create } from 'zustand'
import { forgetWithOwner } from '#/lib/keptStore'
import type { GameMatch } from '../../platform/match/gameMatch'

/** A match that a friend has begun by sitting down, while the person was elsewhere in the app. */
export const useFriendMatch = create<{ match: GameMatch | null }>(() => ({ match: null }))
forgetWithOwner(useFriendMatch)
