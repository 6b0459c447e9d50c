import { elapsedSince } from '#/core/clock/serverClock'
import { hasSession } from '#/core/session/tokens'
import { mayLack, type Topic } from '../request/topics'

/**
 * Whether a list should be loaded now: with an account, unless it was loaded recently and the user has changed nothing of what it `reads`
 * since. `at`: the time of the last load; `force` ignores it.
 */
export const shouldRefetch = (at: number | null, freshMs: number, reads: readonly Topic[], force = false): boolean =>
  hasSession() && (force || !at || elapsedSince(at) >= freshMs || mayLack(reads, performance.now() - elapsedSince(at)))
