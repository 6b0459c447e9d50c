import { isAway, onForeground } from '#/lib/foreground'
import { SECOND } from '#/lib/time'
import { refreshGamesHub } from '../hub/refreshHub'
import type { GameMatch } from '../match/gameMatch'
import { goOnInstead, matchBegun } from './matchBegun'

const ASK_AGAIN_MS = 2.5 * SECOND

interface Hunt {
  game: string
  /** Whether a match of that game which runs already is such a one. */
  isWanted: (match: GameMatch) => boolean
  /** Asks the queue, and keeps the place there. Null: nobody has come yet. */
  ask: () => Promise<GameMatch | null>
  /** Gives the place up. */
  leave: () => unknown
  found: (match: GameMatch) => void
  /** Nobody has come, or a question has failed: it is asked again. `false` ends the search. */
  waits: (error?: unknown) => boolean | undefined
}

export interface Search {
  /** Something else has taken its place. */
  stop: () => void
  /** The person has stopped looking: also what is still on its way is taken back. */
  cancel: () => void
}

/**
 * Looks for an opponent until one has come. What fails on the way is asked again. In the background the user has no place in the queue: a match
 * would begin without them.
 */
export function seek({ game, isWanted, ask, leave, found, waits }: Hunt): Search {
  let over = false
  let asking = false
  let timer: ReturnType<typeof setTimeout>

  async function question(): Promise<void> {
    clearTimeout(timer)
    asking = true
    const answer = await ask().then(
      (match) => ({ match, error: undefined }),
      (error: unknown) => ({ match: null, error: error ?? 'lost' }),
    )
    asking = false
    if (over) return heardTooLate(answer.match)
    if (answer.match) {
      stop()
      found(answer.match)
    } else if (isAway()) void leave()
    else if (waits(answer.error) === false) stop()
    else timer = setTimeout(question, ASK_AGAIN_MS)
  }

  let cancelled = false
  function heardTooLate(match: GameMatch | null): void {
    // Somebody sits there and waits: the person is asked whether they come.
    if (match) matchBegun(match)
    // The question may have arrived after the word that they don't look any more.
    else if (cancelled) void leave()
  }

  function stop(): void {
    over = true
    clearTimeout(timer)
    stopFollowing()
  }
  async function begin(): Promise<void> {
    if (await goOnInstead(game, isWanted, () => over || isAway())) stop()
    else if (!over && !asking && !isAway()) void question()
  }
  const stopFollowing = onForeground(async (isForeground) => {
    clearTimeout(timer)
    if (!isForeground) return leave()
    // A match may have begun just before the place in the queue was given up.
    await refreshGamesHub()
    await begin()
  })
  void begin()
  return {
    stop,
    cancel: () => {
      if (over) return
      stop()
      cancelled = asking
      void leave()
    },
  }
}
