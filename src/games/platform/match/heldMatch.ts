import { isRefusal } from '#/core/net/apiClient'
import { ownMemory } from '#/lib/keptStore'
import { pause, SECOND } from '#/lib/time'
import type { GameMatch } from './gameMatch'
import { fetchMatch } from './matchCalls'
import { sayNoMatch } from './sayOfMatch'

const held = ownMemory<{ match: GameMatch | null }>(() => ({ match: null }))

/** Hands a match that was just read to the screen that opens next, which can so show it at once. */
export function holdMatch(match: GameMatch | null): void {
  held().match = match
}

/** Once. Without an id: whichever was held. */
export function takeHeldMatch(id: number | null = null): GameMatch | null {
  const { match } = held()
  held().match = null
  return match && (id === null || match.id === id) ? match : null
}

const MOST_TRIES = 5

/**
 * The match that a screen begins with: the one that was held for it, or as it is read. What gets lost on the way is asked for again. Where
 * there is none, the person was told.
 */
export async function firstMatch(id: number): Promise<GameMatch> {
  const known = takeHeldMatch(id)
  if (known) return known
  for (let tries = 1; ; tries++)
    try {
      return await fetchMatch(id)
    } catch (error) {
      if (isRefusal(error) || tries === MOST_TRIES) {
        sayNoMatch(error)
        throw error
      }
      await pause(SECOND)
    }
}
