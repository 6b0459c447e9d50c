import { serverNow } from '#/core/clock/serverClock'
import { type LeagueTier, leagueMatchPoints, leaguePrizeFor, nextTier, rankLeague, type Season } from '#/core/rules/leagues'
import { hasSession } from '#/core/session/tokens'
import { orSamples } from '#/core/session/withoutAccount'
import { clamp } from '#/lib/clamp'
import { samplePeople } from '#/people/samplePeople'
import { useLedgerStore } from '#/rewards/wallet/ledgerStore'
import { useWalletStore } from '#/rewards/walletStore'
import { ackSettlement } from '../competitionApi'
import { useCompetitions } from '../competitionsStore'
import { seededRandom } from '../seededRandom'
import type { LeagueGroupRow, LeagueRow, LeagueSettlement } from './league'
import { useLeagueStore } from './leagueStore'
import { dayStreak, type LeagueKey, leagueDayKey, leagueKey, leagueSeason } from './seasons'

/** The user's row of a season; an empty one before the first match. */
export const leagueRowFor = (
  rows: Record<string, LeagueRow>,
  tiers: Record<LeagueKey, LeagueTier>,
  { id, startsAt }: Season,
  game: LeagueKey,
): LeagueRow => rows[id] ?? { seasonId: id, game, tier: tiers[game], points: 0, played: 0, joinedAt: startsAt, days: [] }

/** Counts a finished match for the leagues that exist only on the phone. For signed-in users, the server counts the matches. */
export function recordLeagueGame(game: string, won: boolean, at = serverNow()): void {
  if (hasSession()) return
  // The result of last week decides the league of this one.
  settleLocalLeagues(at)
  const key = leagueKey(game)
  const { rows, tier } = useLeagueStore.getState()
  const row = leagueRowFor(rows, tier, leagueSeason(key, at), key)
  const day = leagueDayKey(at)
  const next = {
    ...row,
    points: row.points + leagueMatchPoints(won, dayStreak(row.days, day)),
    played: row.played + 1,
    days: row.days.includes(day) ? row.days : [...row.days, day],
  }
  useLeagueStore.setState({ rows: { ...rows, [row.seasonId]: next } })
}

/** Maximum points of a generated rival in a whole week. */
const LEAGUE_BASE_POINTS: Record<LeagueTier, number> = { bronze: 300, silver: 430, gold: 570, emerald: 730, legend: 900 }
const RIVALS = 29

type Fields = Record<string, LeagueGroupRow[]>

/** The group of a season: the server's including the user, or generated rivals without the user when signed out. */
export function leagueField(
  season: Season,
  tier: LeagueTier,
  at: number,
  fields: Fields = useCompetitions.getState().leagueFields,
): LeagueGroupRow[] {
  const key = `${season.id}:${tier}`
  return orSamples(fields[key], () => sampleField(key, season, tier, at))
}

function sampleField(key: string, { startsAt, endsAt }: Season, tier: LeagueTier, at: number): LeagueGroupRow[] {
  const { seed, draw } = seededRandom(key)
  const passed = clamp((at - startsAt) / Math.max(1, endsAt - startsAt), 0.08, 1)
  const offset = (seed >>> 8) % Math.max(1, samplePeople().length - RIVALS - 1)
  return samplePeople()
    .slice(offset, offset + RIVALS)
    .map((person) => {
      const points = Math.max(0, Math.round(LEAGUE_BASE_POINTS[tier] * (0.2 + 0.8 * draw()) * passed))
      const row = { userId: person.id, person, points, played: Math.max(1, Math.round(points / 20)) }
      return { ...row, at: startsAt + draw() * Math.max(1, at - startsAt) }
    })
}

/** The user's own row, for a group that lacks it. */
export const ownLeagueRow = ({ points, played, joinedAt }: LeagueRow): LeagueGroupRow => ({
  userId: -1,
  person: null,
  points,
  played,
  at: joinedAt,
})

function settlementOf(row: LeagueRow, season: Season): LeagueSettlement {
  const group = rankLeague([...leagueField(season, row.tier, season.endsAt), ownLeagueRow(row)])
  const rank = group.findIndex(({ userId }) => userId === -1) + 1
  const { gems, goldDays } = leaguePrizeFor(row.tier, rank)
  const { seasonId, game, tier: from } = row
  return { seasonId, game, rank, from, to: nextTier(rank, from), gems, goldDays, at: season.endsAt, seen: false }
}

/** Finishes the weeks that exist only on the phone, and pays their prizes. */
export function settleLocalLeagues(now: number): void {
  if (hasSession()) return
  const { rows, tier, settled } = useLeagueStore.getState()
  const over = Object.values(rows).flatMap((row) => {
    const season = leagueSeason(row.game, row.joinedAt)
    return season.id === row.seasonId && now >= season.endsAt ? [settlementOf(row, season)] : []
  })
  if (!over.length) return
  const ended = new Set(over.map(({ seasonId }) => seasonId))
  useLeagueStore.setState({
    rows: Object.fromEntries(Object.entries(rows).filter(([id]) => !ended.has(id))),
    tier: { ...tier, ...Object.fromEntries(over.map(({ game, to }) => [game, to])) },
    settled: { ...settled, ...Object.fromEntries(over.map((settlement) => [settlement.seasonId, settlement])) },
  })
  for (const { gems, goldDays } of over) {
    useWalletStore.getState().extendGold(goldDays)
    if (!gems) continue
    useWalletStore.getState().addDiamonds(gems)
    useLedgerStore.getState().add({ kind: 'league', amount: gems, currency: 'gem' })
  }
}

/** The key of a result that the user should see. Of each game, only the latest counts, even after weeks of absence. */
export function findUnseenResult(settled: Record<string, LeagueSettlement>): string | undefined {
  const isLatest = ({ game, at }: LeagueSettlement) => !Object.values(settled).some((other) => other.game === game && other.at > at)
  return Object.keys(settled).find((key) => !settled[key]!.seen && isLatest(settled[key]!))
}

/** Marks a week's result as seen. `key`: its key in `settled`. */
export function markSeasonSeen(key: string): void {
  const { settled } = useLeagueStore.getState()
  const settlement = settled[key]
  if (!settlement || settlement.seen) return
  void ackSettlement(key)
  useLeagueStore.setState({ settled: { ...settled, [key]: { ...settlement, seen: true } } })
}
