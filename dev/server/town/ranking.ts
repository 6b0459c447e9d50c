import { periodStart } from '#/competitions/ranking/periods'
import { notifyUser } from '../routes/notifications'
import { awardsOf, currentBoard, finishedBoard, playedBefore } from '../routes/ranking'
import { payRewards } from '../routes/wallet'
import type { User, World } from '../world'
import type { Habits, Moment } from './life'

const HOUR = 60 * 60_000
const DAY = 24 * HOUR

/** A new user's initial places, by weeks ago. */
const PAST = [
  { game: 'quiz', back: 0, rank: 17 },
  { game: 'football', back: 0, rank: 5 },
  { game: 'monch2', back: 0, rank: 34 },
  { game: 'quiz', back: 1, rank: 6 },
  { game: 'quiz', back: 2, rank: 2 },
  { game: 'quiz', back: 4, rank: 23 },
  { game: 'football', back: 1, rank: 1 },
]

/** Adds enough wins for the place, and half as many losses. */
function addWins(here: Moment, visitor: User, { game, back, rank }: (typeof PAST)[number]): void {
  const now = Date.now()
  const { rows, start } = back ? finishedBoard(here, game, 'week', back) : { rows: currentBoard(here, game, 'week'), start: 0 }
  // Compares only with residents, so that new users don't displace earlier ones.
  const wins = (rows.filter(({ user }) => user.ways)[rank - 1]?.wins ?? 0) + 1
  // The latest game was an hour ago, or on the first day of a past week.
  for (let k = 0; k < wins * 1.5; k++) {
    const at = back ? start + DAY - k * HOUR : Math.max(periodStart('week', now), now - (3 * k + 1) * HOUR)
    playedBefore(here.world, visitor).push({ game, at: Math.max(start, at), won: k < wins })
  }
}

const settled = (world: World) => world.dataOf('ranking.paid', () => new Set<string>())
const nameOf = (visitor: User, { period, game }: { period: string; game: string }) => `${visitor.id}:${period}:${game}`

/** Pays the prizes that were decided since the last call. */
function payAwards(here: Moment, visitor: User): void {
  for (const award of awardsOf(here, visitor)) {
    const name = nameOf(visitor, award)
    if (!award.paid || settled(here.world).has(name)) continue
    settled(here.world).add(name)
    const { period, game, rank, diamonds, gold_days, coins } = award
    payRewards(here.world, visitor, 'league', [
      { kind: 'coin', amount: coins },
      { kind: 'gem', amount: diamonds },
      { kind: 'goldDays', amount: gold_days },
    ])
    notifyUser(here, visitor, 'rank.result', { period, game, rank, gems: diamonds, goldDays: gold_days, coins })
  }
}

/** A new user has already played a little, and is notified of each week's and month's result. */
export const ranking: Habits = {
  name: 'ranking',
  greetVisitor(here, visitor) {
    // Former residents have their own past.
    if (!visitor.waysUntil) for (const past of PAST) addWins(here, visitor, past)
    for (const award of awardsOf(here, visitor)) if (award.paid) settled(here.world).add(nameOf(visitor, award))
  },
  every: {
    pay: [
      60,
      (here) => {
        for (const visitor of here.visitors) payAwards(here, visitor)
      },
    ],
  },
}
