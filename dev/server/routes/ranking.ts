/*
 * Ranks players by wins per game for a week, a month or all time, and works out the prizes of
 * finished periods. No leaderboard is stored: each request rebuilds it from stored matches and
 * earlier games of real users, and from wins computed by hash for residents. Since the hash
 * depends only on fixed texts, a resident's results in a past period come out the same each time.
 * standingOf yields one user's results, rankPlayers sorts them, and the current board, finished
 * boards, awards and monthly podiums all build on that.
 */
import {
  type EndingPeriod,
  jalaliMonthOf,
  monthKey,
  pastPeriodTime,
  periodEnd,
  periodKey,
  periodStart,
  RANK_PERIODS,
  serverPeriodKey,
} from '#/competitions/ranking/periods'
import type { RankPeriod } from '#/competitions/rankingBoard'
import { serverDayStart } from '#/core/clock/serverDay'
import { GAME_CATALOGUE, isKnownGame } from '#/games/platform/gameCatalogue'
import { clamp } from '#/lib/clamp'
import { fnv1a } from '#/lib/fnv1a'
import { matchesWith } from '../matches/matches'
import { type Call, Failure, type Here, invalidField, route } from '../route'
import { userCard } from '../town/card'
import type { User, World } from '../world'

const HOUR = 60 * 60_000
const WEEK = 7 * 24 * HOUR
/** Start of all statistics. */
const DAY_ONE = Date.UTC(2025, 0, 4)
/**
 * Limits the rows sent, not the ranking: the user's own rank may lie beyond it.
 */
const ROWS = 100
/**
 * A prize is reported as paid once this time has passed since the end of its period.
 */
const JUDGING = 2 * HOUR

/**
 * Both ends of a band are inclusive, so bands must not overlap.
 */
const prizeBand = (from: number, to: number, diamonds: number, gold_days: number, coins: number) => ({
  from,
  to,
  diamonds,
  gold_days,
  coins,
})
const NOTHING = { bands: [], paid_to: 0, floor: 0, tail: { min_played: 0, coins: 0 } }
const PRIZES = {
  week: {
    bands: [prizeBand(1, 1, 100, 7, 5000), prizeBand(2, 2, 50, 3, 3000), prizeBand(3, 3, 30, 1, 2000), prizeBand(4, 10, 0, 0, 800)],
    paid_to: 10,
    floor: 0,
    tail: { min_played: 5, coins: 200 },
  },
  month: {
    bands: [prizeBand(1, 1, 300, 30, 20_000), prizeBand(2, 3, 120, 10, 8000), prizeBand(4, 10, 40, 0, 3000), prizeBand(11, 30, 0, 0, 1200)],
    paid_to: 30,
    floor: 0,
    tail: NOTHING.tail,
  },
  all: NOTHING,
}

interface Played {
  game: string
  at: number
  won: boolean
}

/** A real user's earlier games, for which no match is stored. */
export const playedBefore = (world: World, { id }: User): Played[] => {
  const all = world.dataOf('ranking.before', () => new Map<number, Played[]>())
  const own = all.get(id) ?? []
  // The list is stored even when empty, so entries that a caller adds to the result are kept.
  all.set(id, own)
  return own
}

/**
 * Only finished matches that count are taken. One without an end time gets time 0, which lies
 * before every period, and a win means first place in the result.
 */
const gamesOf = (here: Here, user: User): Played[] => [
  ...playedBefore(here.world, user),
  ...matchesWith(here, user)
    .filter(({ state, isUncounted }) => state === 'done' && !isUncounted)
    .map(({ game, endedAt, result }) => ({
      game,
      at: endedAt ?? 0,
      won: result?.players.some(({ user_id, place }) => user_id === user.id && place === 1) === true,
    })),
]

/**
 * Stands in for a random number: the same text gives the same fraction in every request, so
 * leaderboards don't jump between calls.
 */
const chanceOf = (text: string) => fnv1a(text) / 2 ** 32

/** Residents win over the weeks, each at their own pace, which varies from week to week. */
function neighbourWins(id: number, game: string, from: number, to: number): number {
  // An empty or reversed range gives no wins. standingOf relies on this for real users, whose
  // range may end before it starts. The second test leaves out about 62% of the pairs of user and
  // game for good.
  if (to <= from || chanceOf(`${game}:${id}`) > 0.62) return 0
  // Squaring pushes values down, so strong players are rare: 0.5 becomes 0.25.
  const skill = chanceOf(`${id}${game}`) ** 2
  let wins = 0
  // Weeks are counted here from the epoch, so a calendar week may touch two of them.
  for (let week = Math.floor(from / WEEK); week <= Math.floor(to / WEEK); week++) {
    const pace = 1 + 46 * chanceOf(`${week}:${id}:${game}`) * skill
    const phase = chanceOf(`${game}:${week}:${id}`)
    // Counts the week's wins up to a time, and the difference of two counts gives the wins between
    // them. With pace 10 and phase 0.4, the count is 0 at the start, 5 halfway and 10 at the end,
    // so both halves give 5. Adjoining ranges therefore add up without gaps or double counting.
    const until = (time: number) => Math.floor(clamp(time / WEEK - week, 0, 1) * pace + phase)
    wins += until(to) - until(from)
  }
  return wins
}

interface Standing {
  user: User
  wins: number
  played: number
}

/** A user's results between two times. */
function standingOf(here: Here, user: User, game: string, from: number, to: number): Standing {
  const { id, ways, waysUntil = 0 } = user
  // A user with `ways` has computed wins for the whole range. Others have them only up to
  // `waysUntil`, from which point their real games count, so no time is counted twice.
  const wins = neighbourWins(id, game, from, ways ? to : Math.min(to, waysUntil))
  const since = Math.max(from, waysUntil)
  // The start belongs to the range and the end does not, so a match on the boundary falls into one
  // period only.
  const games = ways ? [] : gamesOf(here, user).filter((match) => match.game === game && match.at >= since && match.at < to)
  // Computed wins imply 1.3 to 2.3 times as many games: 10 wins with a fraction of 0.5 make 18
  // played. No wins make no games, which keeps such residents off the board.
  return { user, wins: wins + games.filter(({ won }) => won).length, played: Math.round(wins * (1.3 + chanceOf(`${id}`))) + games.length }
}

/** All users who played between two times, the best first. */
const rankPlayers = (here: Here, game: string, from: number, to: number): Standing[] =>
  [...here.world.users.values()]
    .map((user) => standingOf(here, user, game, from, to))
    .filter(({ played }) => played > 0)
    .sort((a, b) => b.wins - a.wins || a.played - b.played || a.user.id - b.user.id)

/**
 * All time has no calendar start, so it begins with the statistics.
 */
const startOf = (period: RankPeriod, time: number) => (period === 'all' ? DAY_ONE : periodStart(period, time))

/**
 * Places start at 1. A missing user gives -1 + 1 = 0, which becomes null. Equal results still get
 * different places, since the ranking finally sorts by user id.
 */
const placeOf = (rows: Standing[], { id }: User): number | null => rows.findIndex(({ user }) => user.id === id) + 1 || null

/** The current leaderboard of a period. */
export const currentBoard = (here: Here, game: string, period: RankPeriod): Standing[] =>
  rankPlayers(here, game, startOf(period, Date.now()), Date.now())

/** The final leaderboard of a past week or month. */
export function finishedBoard(here: Here, game: string, period: EndingPeriod, back: number) {
  // `back` is 1 for the period that ended last.
  const time = pastPeriodTime(period, Date.now(), back)
  const [start, end] = [periodStart(period, time), periodEnd(period, time)!]
  return { start, end, rows: rankPlayers(here, game, start, end) }
}

/**
 * How many finished periods of each kind are searched for prizes.
 */
const DEPTH: [EndingPeriod, number][] = [
  ['week', 12],
  ['month', 6],
]

/** A user's prizes of finished periods, the latest first. */
export function awardsOf(here: Here, user: User) {
  return DEPTH.flatMap(([period, depth]) => Array.from({ length: depth }, (_, back) => ({ period, back: back + 1 })))
    .flatMap(({ period, back }) => {
      const time = pastPeriodTime(period, Date.now(), back)
      const [from, to] = [periodStart(period, time), periodEnd(period, time)!]
      // Skips games without results before the costly full ranking. It uses the same times as
      // finishedBoard, so the user is certain to have a rank below.
      return GAME_CATALOGUE.filter(({ id }) => standingOf(here, user, id, from, to).played > 0).flatMap(({ id: game }) => {
        const { start, end, rows } = finishedBoard(here, game, period, back)
        const rank = placeOf(rows, user)!
        const own = rows[rank - 1]!
        const { bands, tail } = PRIZES[period]
        const prize = bands.find(({ from, to }) => from <= rank && rank <= to)
        // Outside the bands, enough games still earn the tail coins: rank 12 in a week with 5
        // games gets 200, with 4 games nothing. In a month the tail has no coins, so rank 31 gets
        // nothing.
        if (!prize && (!tail.coins || own.played < tail.min_played)) return []
        const { diamonds, gold_days, coins } = prize ?? prizeBand(0, 0, 0, 0, tail.coins)
        return {
          period: serverPeriodKey(period, start),
          game,
          rank,
          wins: own.wins,
          played: own.played,
          diamonds,
          gold_days,
          coins,
          paid: Date.now() >= end + JUDGING,
          at: end,
        }
      })
    })
    .sort((a, b) => b.at - a.at)
}

const monthsOf = (here: Here, game: string) =>
  Array.from({ length: 6 }, (_, back) => finishedBoard(here, game, 'month', back + 1)).map(({ start, rows }) => {
    const month = jalaliMonthOf(start)
    // The podium holds fewer than three rows when fewer users played.
    return { key: monthKey(month), jy: month.y, jm: month.m, podium: rows.slice(0, 3) }
  })

// Calls

function gameOf({ params }: Pick<Call, 'params'>): string {
  if (!isKnownGame(params.game)) throw new Failure(404, 'not_found')
  return params.game
}

/**
 * Takes the call first and returns a mapper for rows, since each card is made for the user who is
 * looking.
 */
const rowFor =
  ({ world, user }: Pick<Call, 'world' | 'user'>) =>
  ({ user: player, wins, played }: Standing) => ({ user: userCard(world, player, user), wins, played })

export const ranking = [
  // Must come before the route with a game, which would match too.
  route('GET /rankings/awards', (call) => ({ data: awardsOf(call, call.user) })),
  route('GET /rankings/:game?period', (call) => {
    const game = gameOf(call)
    const period = RANK_PERIODS.find((name) => name === call.query.get('period'))
    if (!period) throw invalidField('period', 'unknown')
    const now = Date.now()
    const start = startOf(period, now)
    const morning = serverDayStart(now)
    const rows = currentBoard(call, game, period)
    // On the first day of a period there is nothing to compare with.
    const since = morning > start ? morning : null
    // Ranks the same period as it stood when the server day began, so `prev` shows movement since
    // this morning.
    const before = since === null ? [] : rankPlayers(call, game, start, since)
    // A missing `prev` means that there is no comparison yet, while null means that the user was
    // not on the board this morning.
    const prevOf = (user: User) => (since === null ? {} : { prev: placeOf(before, user) })
    // Looked up in the full list, before it is cut to the rows that are sent.
    const rank = placeOf(rows, call.user)
    const own = rank === null ? null : rows[rank - 1]!
    return {
      key: periodKey(period, now),
      ends_at: periodEnd(period, now),
      since,
      prize: PRIZES[period],
      data: rows.slice(0, ROWS).map((row) => ({ ...rowFor(call)(row), ...prevOf(row.user) })),
      me: { rank, wins: own?.wins ?? 0, played: own?.played ?? 0, ...prevOf(call.user) },
      months_won: monthsOf(call, game).filter(({ podium }) => podium[0]?.user.id === call.user.id).length,
    }
  }),
  route('GET /rankings/:game/months', (call) => ({
    data: monthsOf(call, gameOf(call)).map((month) => ({ ...month, podium: month.podium.map(rowFor(call)) })),
  })),
]
