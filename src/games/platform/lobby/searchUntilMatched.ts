import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { isInBackground, onVisibilityChange } from '#/lib/foreground'
import { MINUTE, SECOND } from '#/lib/time'
import { refreshGamesHub } from '../hub/refreshHub'
import type { GameMatch } from '../match/gameMatch'
import { announceMatch, isUnopened, resumeMatchInstead } from './announceMatch'

const ASK_AGAIN_MS = 2.5 * SECOND
const FORGOTTEN_MS = 10 * MINUTE

/**
 * Calls `run` with the time in the background when the user returns so late that they no longer expect a match. Returns a function that stops
 * this.
 */
export function onLateReturn(run: (awayMs: number) => unknown): () => void {
  let leftAt = serverNow()
  return onVisibilityChange((isForeground) => {
    const awayMs = elapsedSince(leftAt)
    if (!isForeground) leftAt = serverNow()
    else if (awayMs > FORGOTTEN_MS) run(awayMs)
  })
}

interface SearchOptions {
  game: string
  /** Whether a running match of this game is what the user is looking for. */
  isWanted: (match: GameMatch) => boolean
  /** Requests an opponent and keeps the place in the queue. Null: no opponent yet. */
  requestMatch: () => Promise<GameMatch | null>
  /** Leaves the queue. */
  leaveQueue: () => unknown
  /** Called if there is no opponent yet or a request has failed. The search goes on, unless this returns `false`. */
  shouldContinue: (error?: unknown) => boolean | undefined
}

export interface Search {
  /** Ends the search because something else has replaced it. */
  stop: () => void
  /** Ends the search because the user has cancelled it. A pending request is cancelled on the server too. */
  cancel: () => void
}

/**
 * Searches until an opponent is found, and repeats failed requests. While the app is in the background, the user has no place in the queue,
 * because a match would begin without them.
 */
export function searchUntilMatched({ game, isWanted, requestMatch, leaveQueue, shouldContinue }: SearchOptions): Search {
  /** `stopped`: it has found a match, or something else has replaced it. `cancelled`: by the user. */
  let status: 'searching' | 'stopped' | 'cancelled' = 'searching'
  let isAsking = false
  let timer: ReturnType<typeof setTimeout>

  async function requestOpponent(): Promise<void> {
    clearTimeout(timer)
    isAsking = true
    const answer = await requestMatch().then(
      (match) => ({ match, error: undefined }),
      (error: unknown) => ({ match: null, error: error ?? 'lost' }),
    )
    isAsking = false
    // The server may still return the match that the user has just left.
    if (answer.match && isUnopened(answer.match)) {
      stop()
      // If the user has cancelled the search, they are asked whether to join, because an opponent is already waiting.
      announceMatch(answer.match)
    } else if (status !== 'searching') {
      // The request may have reached the server after the cancellation.
      if (status === 'cancelled') void leaveQueue()
    } else if (isInBackground()) void leaveQueue()
    else if (shouldContinue(answer.error) === false) stop()
    // The user may have gone back from that match, and now returns to it.
    else timer = setTimeout(answer.match ? refreshAndSearch : requestOpponent, ASK_AGAIN_MS)
  }

  function stop(): void {
    if (status === 'searching') status = 'stopped'
    clearTimeout(timer)
    stopFollowing()
  }
  async function resumeOrSearch(): Promise<void> {
    if (await resumeMatchInstead({ game, isWanted, isGivenUp: () => status !== 'searching' || isInBackground() })) stop()
    else if (status === 'searching' && !isAsking && !isInBackground()) void requestOpponent()
  }
  async function refreshAndSearch(): Promise<void> {
    await refreshGamesHub.runAgain()
    await resumeOrSearch()
  }
  const stopFollowing = onVisibilityChange((isForeground) => {
    clearTimeout(timer)
    // A match may have begun just before the place in the queue was given up.
    return isForeground ? refreshAndSearch() : leaveQueue()
  })
  void resumeOrSearch()
  return {
    stop,
    cancel: () => {
      if (status !== 'searching') return
      stop()
      status = 'cancelled'
      void leaveQueue()
    },
  }
}
