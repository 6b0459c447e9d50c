import { followMatch, type MatchWire } from '../platform/match/followMatch'
import type { GameMatch, MatchResult, MatchStep } from '../platform/match/gameMatch'
import { fetchMatch } from '../platform/match/matchCalls'
import { onMatchAnswered, onMatchLifeline, onMatchReady } from '../platform/match/matchEvents'
import { myId } from './quizMatch'

interface QuizNews {
  /** Both players are ready. */
  ready: () => void
  /** An action of the opponent. */
  answered: (round: number, ok: boolean | undefined, ms: number | undefined) => void
  lifeline: (round: number, id: string) => void
  /** Called with the progress of both players. */
  read: (match: GameMatch) => void
  settled: (result: MatchResult) => void
}

/** Follows a match. `watch`: the user doesn't play any more. Returns a function that stops this. */
export function followQuiz(held: GameMatch, watch: boolean, handlers: QuizNews): () => void {
  const { id } = held
  const isTheirs = (matchId: number, userId: number) => matchId === id && userId !== myId()
  const wire: MatchWire<MatchStep> = {
    read: fetchMatch,
    listen: () => {
      const endings = [
        onMatchReady((matchId, _, both) => matchId === id && both && handlers.ready()),
        onMatchAnswered((matchId, userId, round, _, ok, ms) => isTheirs(matchId, userId) && handlers.answered(round, ok, ms)),
        onMatchLifeline((matchId, userId, round, lifeline) => isTheirs(matchId, userId) && handlers.lifeline(round, lifeline)),
      ]
      return () => {
        for (const end of endings) end()
      }
    },
  }
  const { stop } = followMatch(
    id,
    { adopt: handlers.read, listener: ({ result }) => result && handlers.settled(result), fail: () => {} },
    // The quiz itself records who was away.
    { wire, watch, held, quiet: 'all' },
  )
  return stop
}
