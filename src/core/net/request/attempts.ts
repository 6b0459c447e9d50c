import { useReachability } from '../connection/reachability'
import { ApiError, InvalidResponseError } from './apiErrors'

/** An item that has failed this often by itself may be one that the server can never process. It no longer holds up the others. */
export const MAX_TRIES = 5

/** Statuses that concern the session or an overloaded server, not the sent item. */
const NOT_ABOUT_IT = [401, 408, 425, 429, 503]

/** Whether any other request would have got the same error. */
export const isServerTrouble = (error: unknown): boolean => error instanceof ApiError && NOT_ABOUT_IT.includes(error.status)

/** Whether there was a response of any kind, so that other requests may succeed. */
export const hasResponse = (error: unknown): error is ApiError | InvalidResponseError =>
  error instanceof ApiError || error instanceof InvalidResponseError

/** The server was reached, but neither accepted nor refused the item. A broken connection doesn't count. */
function isCausedByItem(error: unknown): boolean {
  const isCut = useReachability.getState().isUnreachable
  // The sign-in page of a hotel's network comes for every request.
  if (hasResponse(error)) return !isServerTrouble(error) && !(error.isForeign && isCut)
  // The server answers other requests meanwhile.
  return error instanceof DOMException && error.name === 'TimeoutError' && !isCut
}

/** How often an item has failed by itself, including this error. */
export const countTries = ({ tries = 0 }: { tries?: number }, error: unknown): number => tries + Number(isCausedByItem(error))

export const hasFailedOften = ({ tries = 0 }: { tries?: number }): boolean => tries >= MAX_TRIES
