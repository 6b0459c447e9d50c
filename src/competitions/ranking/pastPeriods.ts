import { hasAllSince } from '#/games/platform/historyStore'
import type { GameHistoryRow } from '#/games/platform/hub/hubStore'
import type { RankAward } from '../rankingBoard'
import { type EndingPeriod, pastPeriodTime, periodEnd, periodKey, periodStart, serverPeriodKey } from './periods'
import { hasPrize, type Prize } from './prizes'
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
  /** A past period's leaderboard. The server sends only its first three. */
  boardOf: (key: string) => readonly Tally[]
  /** The server's prizes. */
  awards: readonly RankAward[]
  isMe: (id: number) => boolean
}

function pastPeriod({ game, period, now, history, boardOf, awards, isMe }: Past, back: number, oldest: number): PastPeriod {
  const time = pastPeriodTime(period, now, back)
  const startsAt = periodStart(period, time)
  const endsAt = periodEnd(period, time)!
  const key = periodKey(period, time)
  const board = boardOf(key)
  const games = history.filter((match) => match.game === game && match.at >= startsAt && match.at < endsAt)
  const won = games.filter(({ outcome }) => outcome === 'win').length
  const known = games.length > 0 || oldest < startsAt
  const shared = { key, period, startsAt, endsAt, podium: board.slice(0, 3) }

  const serverKey = serverPeriodKey(period, startsAt)
  // Of two prizes for a period, the later one counts.
  const award = awards.findLast((prize) => prize.game === game && prize.period === serverKey)
  if (award) {
    const me = { rank: award.rank || null, wins: award.wins, played: award.played, known: true }
    return { ...shared, me, ...(hasPrize(award) && { prize: award, pending: !award.paid }) }
  }
  const place = board.findIndex(({ person }) => isMe(person.id))
  if (place >= 0) return { ...shared, me: { ...board[place]!, rank: place + 1, known: true } }
  const wins = hasAllSince(history, startsAt) ? won : null
  // A rank can be counted only on a whole leaderboard.
  const rank = wins !== null && games.length > 0 && board.length > 3 ? rankOf(wins, board) : null
  return { ...shared, me: { rank, wins, played: games.length, known } }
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
