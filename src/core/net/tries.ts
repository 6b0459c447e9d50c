import { ApiError, UnusableReply } from './apiClient'
import { useLine } from './line'

/*
 * The one rule of everything that goes to the server in a row. What it has taken, or refused for good, is through. What it neither takes nor
 * refuses, however often it is asked, is at fault itself, and must not hold up the others for ever.
 */

/** After so many, those behind it no longer wait for it. */
export const MOST_TRIES = 5

/** These speak of who asks, or of a server that takes nothing now, and say nothing about what was sent. */
const NOT_ABOUT_IT = [401, 408, 425, 429, 503]

/** Whatever else was sent would have found the same: an answer of this kind is none. */
export const isNotAboutIt = (error: unknown): boolean => error instanceof ApiError && NOT_ABOUT_IT.includes(error.status)

/** Something has come back, whatever it was: others may get through. */
export const isAnswered = (error: unknown): boolean => error instanceof ApiError || error instanceof UnusableReply

/** The server could be reached, and yet there was neither a yes nor a no. A connection that broke says nothing. */
function isItsFault(error: unknown): boolean {
  if (isAnswered(error)) return !isNotAboutIt(error)
  // It answers others meanwhile.
  return error instanceof DOMException && error.name === 'TimeoutError' && !useLine.getState().isCut
}

/** How many tries something has used up, after one more that was in vain. */
export const countTry = (tries = 0, error: unknown): number => tries + Number(isItsFault(error))

/** How often it has lost its place to the others. */
export const placesLost = (tries = 0): number => Math.floor(tries / MOST_TRIES)
