import { followMatch, type MatchWire } from '../platform/match/followMatch'
import type { GameMatch, MatchResult, MatchStep } from '../platform/match/gameMatch'
import { fetchMatch } from '../platform/match/matchCalls'
import { onMatchAnswered, onMatchLifeline, onMatchReady } from '../platform/match/matchEvents'
import { myId } from './quizMatch'

interface QuizNews {
  /** Both have said that they are ready. */
  ready: () => void
  /** What the other one does. */
  answered: (round: number, ok: boolean | undefined, ms: number | undefined) => void
  lifeline: (round: number, id: string) => void
  /** How far both are. */
  read: (match: GameMatch) => void
  settled: (result: MatchResult) => void
}

/** Follows a match that both play at the same time. Gives what ends it. */
export function followQuiz(held: GameMatch, news: QuizNews): () => void {
  const { id } = held
  const isTheirs = (matchId: number, userId: number) => matchId === id && userId !== myId()
  const wire: MatchWire<MatchStep> = {
    read: fetchMatch,
    listen: () => {
      const endings = [
        onMatchReady((matchId, _, both) => matchId === id && both && news.ready()),
        onMatchAnswered((matchId, userId, round, _, ok, ms) => isTheirs(matchId, userId) && news.answered(round, ok, ms)),
        onMatchLifeline((matchId, userId, round, lifeline) => isTheirs(matchId, userId) && news.lifeline(round, lifeline)),
      ]
      return () => {
        for (const end of endings) end()
      }
    },
  }
  const { stop } = followMatch(
    id,
    { adopt: news.read, hear: ({ result }) => result && news.settled(result), fail: () => {} },
    // A quiz keeps its own account of who was away.
    { wire, watch: false, held, quiet: 'all' },
  )
  return stop
}
