import { followMatch, type MatchWire } from '../../platform/match/followMatch'
import type { GameMatch, MatchResult, MatchStep } from '../../platform/match/gameMatch'
import { fetchMatch } from '../../platform/match/matchCalls'
import { onMatchAnswered, onMatchLifeline, onMatchReady } from '../../platform/match/matchEvents'
import { myId } from '../rules/quizMatch'

interface QuizNews {
  /** Both players are ready. */
  onReady: () => void
  /** An action of the opponent. */
  onAnswered: (round: number, ok: boolean | undefined, ms: number | undefined) => void
  onLifeline: (round: number, id: string) => void
  /** Called with the progress of both players. */
  onMatch: (match: GameMatch) => void
  onResult: (result: MatchResult) => void
}

/** Follows a match. `watch`: the user doesn't play any more. Returns a function that stops this. */
export function followQuiz(knownMatch: GameMatch, watch: boolean, handlers: QuizNews): () => void {
  const { id } = knownMatch
  const isTheirs = (matchId: number, userId: number) => matchId === id && userId !== myId()
  const wire: MatchWire<MatchStep> = {
    read: fetchMatch,
    listen: () => {
      const cleanups = [
        onMatchReady((matchId, _, both) => matchId === id && both && handlers.onReady()),
        onMatchAnswered((matchId, userId, round, _, ok, ms) => isTheirs(matchId, userId) && handlers.onAnswered(round, ok, ms)),
        onMatchLifeline((matchId, userId, round, lifeline) => isTheirs(matchId, userId) && handlers.onLifeline(round, lifeline)),
      ]
      return () => {
        for (const cleanUp of cleanups) cleanUp()
      }
    },
  }
  const { stop } = followMatch(
    id,
    { showMatch: handlers.onMatch, onUpdate: ({ result }) => result && handlers.onResult(result), onUnavailable: () => {} },
    // The quiz itself records who was away.
    { wire, watch, knownMatch, quiet: 'all' },
  )
  return stop
}
