import { create } from 'zustand'
import { LEAGUE_TIERS, type LeagueTier } from '#/core/rules/leagues'
import { persisted } from '#/core/storage/persistedStore'
import { array, boolean, fields, number, object, oneOf, record, string } from '#/lib/schema'
import type { LeagueRow, LeagueSettlement } from './league'
import type { LeagueKey } from './seasons'

interface LeagueState {
  tier: Record<LeagueKey, LeagueTier>
  /** By season. */
  rows: Record<string, LeagueRow>
  /** By season, or by `srv:` and the server's id. */
  settled: Record<string, LeagueSettlement>
}

const tier = oneOf(LEAGUE_TIERS)
const game = oneOf<LeagueKey>(['quiz', 'monch'])

/** The user's results in the leagues. */
export const useLeagueStore = create<LeagueState>()(
  persisted((): LeagueState => ({ tier: { quiz: 'bronze', monch: 'bronze' }, rows: {}, settled: {} }), {
    name: 'kv.league',
    scope: 'account',
    version: 1,
    read: fields({
      tier: object({ quiz: tier, monch: tier }),
      rows: record(object({ seasonId: string, game, tier, points: number, played: number, joinedAt: number, days: array(string) })),
      settled: record(
        object({ seasonId: string, game, rank: number, from: tier, to: tier, gems: number, goldDays: number, at: number, seen: boolean }),
      ),
    }),
  }),
)
