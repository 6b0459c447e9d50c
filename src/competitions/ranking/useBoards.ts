import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { useNow, useServerDay } from '#/core/clock/useNow'
import { useLoad } from '#/core/net/reading/useLoad'
import { dedupe } from '#/core/net/request/dedupe'
import { currentSessionId } from '#/core/session/tokens'
import { useGameHistory } from '#/games/platform/historyStore'
import { useGamesHub } from '#/games/platform/hub/hubStore'
import { DAY, MINUTE } from '#/lib/time'
import { useSamplePeople } from '#/people/loadSamplePeople'
import { syncRanking } from '../competitionApi'
import { useCompetitions } from '../competitionsStore'
import type { MonthChampion, RankingBoard, RankPeriod } from '../rankingBoard'
import { usePrizeTable } from './prizes'
import { localRanking, simulatedMonths } from './simulatedBoards'

/** Whether a time has passed. */
export function useHasPassed(end: number | null | undefined): boolean {
  const now = useNow(DAY, end ?? null)
  return !!end && now >= end
}

export const useServerBoard = (game: string, period: RankPeriod): RankingBoard | undefined =>
  useCompetitions(({ rankings }) => rankings[`${game}:${period}`])

/** A game's current leaderboard: the server's, or one of sample people without an account. Undefined until it has loaded. */
export function useBoard(game: string, period: RankPeriod): RankingBoard | undefined {
  const today = useServerDay()
  const board = useServerBoard(game, period)
  const people = useSamplePeople()
  const history = useGameHistory()
  return board ?? (people.length ? localRanking(people, history, game, period, today) : undefined)
}

const MONTHS = 6

/** A game's winners of the last six months, the latest first. */
export function useMonthChampions(game: string, now: number): MonthChampion[] {
  const months = useCompetitions((all) => all.months[game])
  const people = useSamplePeople()
  return months?.slice(0, MONTHS) ?? simulatedMonths(people, game, now, MONTHS)
}

export interface MyWeeklyRank {
  /** Null before the user's first match of the week, and until the leaderboard has loaded. */
  rank: number | null
  /** Whether the rank wins a prize. */
  paid: boolean
}

const NO_RANK: MyWeeklyRank = { rank: null, paid: false }

/** When each game's week was read, by session, because several places show it. */
const weeksRead = new Map<string, number>()

const readThisWeek = dedupe(async (key: string, game: string) => {
  const requestedAt = serverNow()
  const isRead = await syncRanking(game, 'week')
  if (isRead) weeksRead.set(key, requestedAt)
  return isRead
})

/** After this time, the matches of others may have changed the user's rank. */
const WEEK_FRESH_MS = 3 * MINUTE

/** Loads a game's week, unless that was done recently and since the user's last match. */
function loadWeekIfOld(game: string, playedAt: number) {
  const key = `${currentSessionId()}:${game}`
  const readAt = weeksRead.get(key) ?? 0
  return (readAt >= playedAt && elapsedSince(readAt) < WEEK_FRESH_MS) || readThisWeek(key, game)
}

/** The user's rank in a game this week. Loads the leaderboard when it is shown, after each match, and when the user returns. */
export function useMyWeeklyRank(game = 'quiz'): MyWeeklyRank {
  const playedAt = useGamesHub(({ history }) => history?.find((match) => match.game === game)?.at ?? 0)
  useLoad(() => loadWeekIfOld(game, playedAt), [game, playedAt], { refreshes: true })

  const { paidTo } = usePrizeTable(game, 'week')
  const board = useBoard(game, 'week')
  const isOver = useHasPassed(board?.endsAt)
  if (!board || isOver) return NO_RANK
  const { rank, wins, played } = board.me
  if (wins + played === 0) return NO_RANK
  return { rank, paid: rank !== null && wins > 0 && rank <= paidTo }
}
