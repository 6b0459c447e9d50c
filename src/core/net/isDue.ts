import { elapsedSince } from './serverClock'
import { hasSession } from './tokens'

/** Whether a list is to be read now: for who has an account, and unless it was read lately. `at`: when that was; `force` reads it anyhow. */
export const isDue = (at: number | null, freshMs: number, force = false): boolean =>
  hasSession() && (force || !at || elapsedSince(at) >= freshMs)
