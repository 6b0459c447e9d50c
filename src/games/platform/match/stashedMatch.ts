import { isRefusal } from '#/core/net/request/apiErrors'
import { perUserMemory } from '#/core/storage/persistedStore'
import { pause, SECOND } from '#/lib/time'
import type { GameMatch } from './gameMatch'
import { alertNoMatch } from './matchAlerts'
import { fetchMatch } from './matchCalls'

const memory = perUserMemory<{ match: GameMatch | null }>(() => ({ match: null }))

/** Passes a match that was just read to the next screen, which can then show it at once. */
export function stashMatch(match: GameMatch | null): void {
  memory().match = match
}

/** Returns the match only once. Without an id, returns whichever is stored. */
export function takeStashedMatch(id: number | null = null): GameMatch | null {
  const { match } = memory()
  memory().match = null
  return match && (id === null || match.id === id) ? match : null
}

const MAX_ATTEMPTS = 5

/**
 * The first state of a match for a screen: the one stored for it, or read from the server with retries. If that fails, it tells the user
 * and throws.
 */
export async function fetchFirstMatch(id: number): Promise<GameMatch> {
  const known = takeStashedMatch(id)
  if (known) return known
  for (let tries = 1; ; tries++)
    try {
      return await fetchMatch(id)
    } catch (error) {
      if (isRefusal(error) || tries === MAX_ATTEMPTS) {
        alertNoMatch(error)
        throw error
      }
      await pause(SECOND)
    }
}
