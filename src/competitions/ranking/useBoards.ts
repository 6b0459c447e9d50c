import { serverNow } from '#/core/clock/serverClock'
import { useNow, useServerDay } from '#/core/clock/useNow'
import { dedupe } from '#/core/net/dedupe'
import { useLoad } from '#/core/net/useLoad'
import { useHasSession } from '#/core/session/tokens'
import { perUserMemory } from '#/core/storage/persistedStore'
import { useGameHistory } from '#/games/platform/historyStore'
import { useGamesHub } from '#/games/platform/hub/hubStore'
import { DAY } from '#/lib/time'
import { useSamplePeople } from '#/people/loadSamplePeople'
import { syncRanking } from '../competitionApi'
import { useCompetitions } from '../competitionsStore'
import type { MonthChampion, RankingBoard, RankPeriod, RankStanding } from '../rankingBoard'
import { periodKey, samePeriod } from './periods'
import { usePrizeTable } from './prizes'
import { rankOf, simulatedBoard, simulatedMonths } from './simulatedBoards'

/** Whether a time has passed. */
export function useHasPassed(end: number | null | undefined): boolean {
  const now = useNow(DAY, end ?? null)
  return !!end && now >= end
}

export const useServerBoard = (game: string, period: RankPeriod): RankingBoard | undefined =>
  useCompetitions(({ rankings }) => rankings[`${game}:${period}`])

const NOBODY: RankStanding[] = []

/** A leaderboard's rows, the best first: the server's, or simulated ones without an account. `now` selects the period. */
export function useBoardRows(game: string, period: RankPeriod, now: number): RankStanding[] {
  const board = useServerBoard(game, period)
  const house = useSamplePeople()
  if (board) return board.rows
  return house.length ? simulatedBoard(house, game, period, periodKey(period, now)) : NOBODY
}

const NO_MONTHS: MonthChampion[] = []
const MONTHS = 6

/** A game's winners of the last six months, the latest first. */
export function useMonthChampions(game: string, now: number): MonthChampion[] {
  const months = useCompetitions((all) => all.months[game])
  const house = useSamplePeople()
  if (months) return months.slice(0, MONTHS)
  return house.length ? simulatedMonths(house, game, now, MONTHS) : NO_MONTHS
}

export interface MyWeeklyRank {
  /** Null before the user's first match of the week, and until the leaderboard has loaded. */
  rank: number | null
  /** Whether the rank wins a prize. */
  paid: boolean
}

const NO_RANK: MyWeeklyRank = { rank: null, paid: false }

/** When each game's week was read, because several places show it. */
const weeksRead = perUserMemory(() => new Map<string, number>())

const readThisWeek = dedupe(async (game: string) => {
  const requestedAt = serverNow()
  const isRead = await syncRanking(game, 'week')
  if (isRead) weeksRead().set(game, requestedAt)
  return isRead
})

/** Loads a game's week, unless that was done since the user's last match. */
const loadWeekIfOld = (game: string, playedAt: number) => (weeksRead().get(game) ?? -1) >= playedAt || readThisWeek(game)

/** The user's rank in a game this week. Loads the leaderboard when it is first shown, and after each match. */
export function useMyWeeklyRank(game = 'quiz'): MyWeeklyRank {
  const today = useServerDay()
  const hasAccount = useHasSession()
  const playedAt = useGamesHub(({ history }) => history?.find((one) => one.game === game)?.at ?? 0)
  useLoad(hasAccount && (() => loadWeekIfOld(game, playedAt)), [game, playedAt])

  const { paidTo } = usePrizeTable(game, 'week')
  const board = useServerBoard(game, 'week')
  const isOver = useHasPassed(board?.endsAt)
  const rows = useBoardRows(game, 'week', today)
  const history = useGameHistory()
  if (board && !isOver) {
    const { rank, wins } = board.me
    return { rank, paid: rank !== null && wins > 0 && rank <= paidTo }
  }
  const games = history.filter((one) => one.game === game && samePeriod('week', one.at, today))
  if (hasAccount || !rows.length || !games.length) return NO_RANK
  return { rank: rankOf(games.filter(({ outcome }) => outcome === 'win').length, rows), paid: false }
}
