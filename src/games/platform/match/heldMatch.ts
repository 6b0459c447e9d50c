import { isRefusal } from '#/core/net/apiClient'
import { perUserMemory } from '#/lib/persistedStore'
import { pause, SECOND } from '#/lib/time'
import type { GameMatch } from './gameMatch'
import { fetchMatch } from './matchCalls'
import { sayNoMatch } from './sayOfMatch'

const held = perUserMemory<{ match: GameMatch | null }>(() => ({ match: null }))

/** Passes a match that was just read to the next screen, which can then show it at once. */
export function holdMatch(match: GameMatch | null): void {
  held().match = match
}

/** Returns the match only once. Without an id, returns whichever is stored. */
export function takeHeldMatch(id: number | null = null): GameMatch | null {
  const { match } = held()
  held().match = null
  return match && (id === null || match.id === id) ? match : null
}

const MOST_TRIES = 5

/**
 * The first state of a match for a screen: the one stored for it, or read from the server with retries. If that fails, it tells the user
 * and throws.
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
