import { hasAllSince } from '#/games/platform/historyStore'
import type { GameHistoryRow } from '#/games/platform/hub/hubStore'
import type { PrizeTable, RankAward } from '../rankingBoard'
import { type EndingPeriod, pastPeriodTime, periodEnd, periodKey, periodStart, serverPeriodKey } from './periods'
import { bandFor, hasPrize, type Prize } from './prizes'
import { rankOf, type Tally } from './simulatedBoards'

/** Number of past periods in the history. */
export const RANK_HISTORY_DEPTH: Record<EndingPeriod, number> = { week: 12, month: 6 }

export interface PastPeriod {
  key: string
  period: EndingPeriod
  startsAt: number
  endsAt: number
  /** The first three. */
  podium: Tally[]
  me: {
    /** Null if the user didn't play, or if the rank is unknown. */
    rank: number | null
    /** Null if the stored matches don't go back far enough to count them. */
    wins: number | null
    played: number
    /** Whether anything is known about the user: the stored matches may not go back far enough. */
    known: boolean
  }
  prize?: Prize
  /** The prize isn't confirmed yet. */
  pending?: boolean
}

/** The data that determines a game's past periods. */
export interface Past {
  game: string
  period: EndingPeriod
  now: number
  /** Stored matches of all games. */
  history: readonly GameHistoryRow[]
  /** A past period's leaderboard, as far as it is known. */
  boardOf: (key: string) => readonly Tally[]
  /** With an account, the server's prizes and leaderboards count; without one, the phone's own. */
  judge: { awards: readonly RankAward[]; isMe: (id: number) => boolean } | { prizes: PrizeTable }
}

/** The server's prize for a period, if there is one. Of two, the later one counts. */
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
  const won = games.filter(({ outcome }) => outcome === 'win').length
  const known = games.length > 0 || oldest < startsAt
  const shared = { key, period, startsAt, endsAt, podium: board.slice(0, 3) }

  const award = awardFor(past, startsAt)
  if (award) {
    const me = { rank: award.rank || null, wins: award.wins, played: award.played, known: true }
    return { ...shared, me, ...(hasPrize(award) && { prize: award, pending: !award.paid }) }
  }
  if ('awards' in judge) {
    // The server sends only the first three of a past period, so lower ranks are unknown.
    const place = board.findIndex(({ person }) => judge.isMe(person.id))
    if (place >= 0) return { ...shared, me: { ...board[place]!, rank: place + 1, known: true } }
    return { ...shared, me: { rank: null, wins: hasAllSince(history, startsAt) ? won : null, played: games.length, known } }
  }
  const rank = games.length > 0 && board.length > 0 ? rankOf(won, board) : null
  const prize = rank === null ? undefined : bandFor(judge.prizes, rank)
  return { ...shared, me: { rank, wins: won, played: games.length, known }, ...(hasPrize(prize) && { prize, pending: false }) }
}

/** A game's last weeks or months, the latest first. */
export function pastPeriods(past: Past): PastPeriod[] {
  // For a user who has never played, all periods are known to be empty.
  const oldest = past.history.length ? Math.min(...past.history.map(({ at }) => at)) : Number.NEGATIVE_INFINITY
  return Array.from({ length: RANK_HISTORY_DEPTH[past.period] }, (_, back) => pastPeriod(past, back + 1, oldest))
}

export interface PeriodTally {
  /** Number of periods with a confirmed prize. */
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
  const sumPrizes = (kind: keyof Prize) => prizes.reduce((total, prize) => total + prize[kind], 0)
  return {
    paid: prizes.length,
    diamonds: sumPrizes('diamonds'),
    goldDays: sumPrizes('goldDays'),
    best: ranks.length ? Math.min(...ranks) : null,
    firsts: ranks.filter((rank) => rank === 1).length,
  }
}
