import type { GameHistoryRow } from '#/games/platform/hub/hubStore'
import type { PrizeTable, RankAward } from '../rankingBoard'
import { type EndingPeriod, pastPeriodTime, periodEnd, periodKey, periodStart, serverPeriodKey } from './periods'
import { bandFor, isWorthSomething, type Prize } from './prizes'
import { rankOf, type Tally } from './simulatedBoards'

/** How many periods back the history tells. */
export const RANK_HISTORY_DEPTH: Record<EndingPeriod, number> = { week: 12, month: 6 }

export interface PastPeriod {
  key: string
  period: EndingPeriod
  startsAt: number
  endsAt: number
  /** The first three. */
  podium: Tally[]
  me: {
    /** Null when they didn't play, or when nobody knows. */
    rank: number | null
    wins: number
    played: number
    /** Whether anything can be said about the person at all: the list of games may not reach back so far. */
    known: boolean
  }
  prize?: Prize
  /** The prize isn't theirs yet. */
  pending?: boolean
}

/** What decides the past of one game's periods. */
export interface Past {
  game: string
  period: EndingPeriod
  now: number
  /** The games that are remembered, of every kind. */
  history: readonly GameHistoryRow[]
  /** A past period's board, as far as it is known. */
  boardOf: (key: string) => readonly Tally[]
  /** With an account the server's word counts; without one the phone judges by its own table. */
  judge: { awards: readonly RankAward[] } | { prizes: PrizeTable }
}

/** What the server has awarded for a period, where it has said anything. Of two, the later one counts. */
function awardFor({ judge, game, period }: Past, start: number): RankAward | undefined {
  if (!('awards' in judge)) return undefined
  const key = serverPeriodKey(period, start)
  return judge.awards.findLast((award) => award.game === game && award.period === key)
}

function pastPeriod(past: Past, back: number, oldest: number): PastPeriod {
  const { game, period, now, history, boardOf, judge } = past
  const time = pastPeriodTime(period, now, back)
  const startsAt = periodStart(period, time)
  const endsAt = periodEnd(period, time)!
  const key = periodKey(period, time)
  const board = boardOf(key)
  const games = history.filter((one) => one.game === game && one.at >= startsAt && one.at < endsAt)
  const wins = games.filter(({ outcome }) => outcome === 'win').length
  const known = games.length > 0 || oldest < startsAt
  const shared = { key, period, startsAt, endsAt, podium: board.slice(0, 3) }

  const award = awardFor(past, startsAt)
  if (award) {
    const me = { rank: award.rank || null, wins: award.wins, played: award.played, known: true }
    return { ...shared, me, ...(isWorthSomething(award) && { prize: award, pending: !award.paid }) }
  }
  const counted = known && games.length > 0 && board.length > 0 ? rankOf(wins, board) : null
  // Of a server's board only the first three are known: whoever is below them may be anywhere.
  const rank = 'awards' in judge && counted !== null && counted > 3 ? null : counted
  const prize = 'prizes' in judge && rank !== null ? bandFor(judge.prizes, rank) : undefined
  return { ...shared, me: { rank, wins, played: games.length, known }, ...(isWorthSomething(prize) && { prize, pending: false }) }
}

/** The last weeks or months of a game, the latest first. */
export function pastPeriods(past: Past): PastPeriod[] {
  // Who has never played anything can be told so of every period.
  const oldest = past.history.length ? Math.min(...past.history.map(({ at }) => at)) : Number.NEGATIVE_INFINITY
  return Array.from({ length: RANK_HISTORY_DEPTH[past.period] }, (_, back) => pastPeriod(past, back + 1, oldest))
}

export interface PeriodTally {
  /** Periods with a prize that is theirs. */
  paid: number
  diamonds: number
  goldDays: number
  best: number | null
  firsts: number
}

export function tallyPeriods(periods: readonly PastPeriod[]): PeriodTally {
  const known = periods.filter(({ me }) => me.known)
  const ranks = known.map(({ me }) => me.rank).filter((rank) => rank !== null)
  const prizes = known.filter(({ pending }) => !pending).flatMap(({ prize }) => prize ?? [])
  const sum = (kind: keyof Prize) => prizes.reduce((total, prize) => total + prize[kind], 0)
  return {
    paid: prizes.length,
    diamonds: sum('diamonds'),
    goldDays: sum('goldDays'),
    best: ranks.length ? Math.min(...ranks) : null,
    firsts: ranks.filter((rank) => rank === 1).length,
  }
}
