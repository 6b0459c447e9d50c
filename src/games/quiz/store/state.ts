import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { persisted, perUserMemory } from '#/core/storage/persistedStore'
import { useQuizShown } from '#/games/platform/hub/quizShown'
import { array, fields, string } from '#/lib/schema'
import type { Person } from '#/people/person'
import type { GameMatch } from '../../platform/match/gameMatch'
import type { SearchState } from '../lobby/searchOpponent'
import type { QuizError } from '../online/quizCalls'
import type { QuizMatch } from '../rules/quizMatch'
import type { LifelineId } from '../rules/quizRules'

export interface QuizData {
  /**
   * What the user sees:
   *
   *     idle ──start──▶ lobby ──opponentFound──▶ ready ──setReady──▶ intro ──beginPlay──▶ playing ──finish──▶ result
   *     any ──quit──▶ idle
   *
   * `lobby`: an opponent is searched for, or was found and is being presented. `ready`: both are there.
   */
  phase: 'idle' | 'lobby' | 'ready' | 'intro' | 'playing' | 'result'
  match: QuizMatch | null
  search: SearchState | null
  /** The server's match whose questions were begun last. This doesn't say whether the first question is open. */
  begun: number | null
  /** The questions of the latest matches without a server. */
  seen: string[]
  wins: number
  losses: number
  draws: number
  streak: number
  weekWins: number
  weekStart: number
  /** The rewards of the match that has just ended. `xpBefore`: see `XpRewardCard`. */
  earned: { xpBefore: number | null; xp: number; coins: number } | null
  /** Why no match began. `live_only`: the server has sent one that can't be shown. */
  error: QuizError | 'live_only' | 'forgotten' | null
}

export interface QuizActions {
  /** Begins a match. The server finds an opponent, or a built-in player joins: `opponent`, if given. */
  start: (opponent?: Person | null, options?: { cup?: string }) => void
  /** Opens a match from the server. `reveal`: the user's own search has found it, so the opponent is presented first. */
  adopt: (match: GameMatch, options?: { reveal?: boolean }) => void
  cancelSearch: () => void
  opponentFound: () => void
  /** `force`: the match begins, whether or not the opponent is ready. */
  setReady: (force?: boolean) => void
  beginPlay: () => void
  /** A choice, or −1 when the time is up. */
  answer: (choice: number) => void
  /** Uses a lifeline. Returns false if that isn't possible now. */
  takeLifeline: (id: LifelineId) => boolean
  markAway: () => void
  nextRound: () => void
  finish: () => void
  quit: () => void
}

export type QuizState = QuizData & QuizActions

const createData = (): QuizData => ({
  phase: 'idle',
  match: null,
  search: null,
  begun: null,
  seen: [],
  wins: 0,
  losses: 0,
  draws: 0,
  streak: 0,
  weekWins: 0,
  weekStart: serverNow(),
  earned: null,
  error: null,
})

/**
 * The current match. A late response may find another one here, or none. Screens use `useQuizStore`, which is this store with its actions.
 * The actions are in other files, which import this one.
 */
export const useQuizData = create<QuizState>()(
  persisted(() => createData() as QuizState, {
    name: 'kv.quiz',
    scope: 'user',
    version: 1,
    partialize: ({ begun, seen, wins, losses, draws, streak, weekWins, weekStart }) => ({
      begun,
      seen,
      wins,
      losses,
      draws,
      streak,
      weekWins,
      weekStart,
    }),
    read: fields({ seen: array(string) }),
  }),
)
const { getState: get } = useQuizData

useQuizData.subscribe(({ phase, error, match }) =>
  useQuizShown.setState({
    shown: phase !== 'idle' || error !== null,
    // Without a server, the opponent is known from the start, but shown after a search.
    searches: phase === 'lobby' && (match?.id ?? null) === null,
    runs: match !== null && phase !== 'idle' && phase !== 'result',
  }),
)

/** The server's matches that were shown in this run. The server doesn't send their earlier questions again. */
export const shownMatches = perUserMemory(() => new Map<number, QuizMatch>())
useQuizData.subscribe(({ match }) => {
  if (match?.id != null) shownMatches().set(match.id, match)
})

export const isCurrent = (id: number): boolean => get().match?.id === id

/** Returns the match if it is still the current one and is being played. */
export const findPlayingMatch = (id: number | null): QuizMatch | null => {
  const { match, phase } = get()
  return match && match.id === id && phase === 'playing' ? match : null
}
