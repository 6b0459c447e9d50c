import { ApiError, InvalidResponseError } from './apiErrors'
import { useReachability } from './reachability'

/*
 * The retry rule of all queues. An accepted or finally refused item is done. An item that repeatedly gets neither is itself the problem,
 * and must not block the others for ever.
 */

/** After this many attempts, the items behind it no longer wait. */
export const MAX_ATTEMPTS = 5

/** Statuses that concern the session or an overloaded server, not the sent item. */
const NOT_ABOUT_IT = [401, 408, 425, 429, 503]

/** Whether any other request would have got the same error. */
export const isServerTrouble = (error: unknown): boolean => error instanceof ApiError && NOT_ABOUT_IT.includes(error.status)

/** Whether there was a response of any kind, so that other requests may succeed. */
export const hasResponse = (error: unknown): boolean => error instanceof ApiError || error instanceof InvalidResponseError

/** The server was reached, but neither accepted nor refused the item. A broken connection doesn't count. */
function isCausedByItem(error: unknown): boolean {
  if (hasResponse(error)) return !isServerTrouble(error)
  // The server answers other requests meanwhile.
  return error instanceof DOMException && error.name === 'TimeoutError' && !useReachability.getState().isUnreachable
}

/** The number of failed attempts, including this one if the item caused it. */
export const countAttempt = (tries = 0, error: unknown): number => tries + Number(isCausedByItem(error))

/** How often the item has moved behind the others. */
export const countPostponements = (tries = 0): number => Math.floor(tries / MAX_ATTEMPTS)
