import { isRealtimeConnected } from '#/core/realtime/socket'
import type { GameMatch, MatchResult } from '../platform/match/gameMatch'
import { fetchMatch } from '../platform/match/matchCalls'
import { onMatchAnswered, onMatchLifeline, onMatchSettled } from '../platform/match/matchEvents'
import { unwatchMatchChannel, watchMatchChannel } from '../platform/match/transport'
import { myId } from './quizMatch'

const POLL_MS = 2500

interface OpponentNews {
  answered: (round: number, ok: boolean | undefined, ms: number | undefined) => void
  lifeline: (round: number, id: string) => void
  settled: (result: MatchResult) => void
  /** The whole match, where no events come. */
  polled: (match: GameMatch) => void
}

/** Follows what the other player does in a match of both at once. Gives what ends it. */
export function watchOpponent(id: number, news: OpponentNews): () => void {
  let over = false
  const isTheirs = (matchId: number, userId: number) => matchId === id && userId !== myId()
  const endings = [
    onMatchAnswered((matchId, userId, round, _, ok, ms) => {
      if (isTheirs(matchId, userId)) news.answered(round, ok, ms)
    }),
    onMatchLifeline((matchId, userId, round, lifeline) => {
      if (isTheirs(matchId, userId)) news.lifeline(round, lifeline)
    }),
    onMatchSettled((matchId, result) => {
      if (matchId === id && result) news.settled(result)
    }),
  ]
  const poll = setInterval(async () => {
    if (isRealtimeConnected()) return
    const match = await fetchMatch(id).catch(() => null)
    if (!over && match?.game === 'quiz') news.polled(match)
  }, POLL_MS)
  watchMatchChannel(id)
  return () => {
    over = true
    clearInterval(poll)
    unwatchMatchChannel(id)
    for (const end of endings) end()
  }
}
