import { elapsedSince } from '#/core/clock/serverClock'
import { hasSession } from '#/core/session/tokens'

/**
 * Whether a list should be loaded now: with an account, unless it was loaded recently. `at`: the time of the last load; `force` ignores it.
 */
export const shouldRefetch = (at: number | null, freshMs: number, force = false): boolean =>
  hasSession() && (force || !at || elapsedSince(at) >= freshMs)
