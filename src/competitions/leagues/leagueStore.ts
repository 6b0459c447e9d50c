import { create } from 'zustand'
import { persisted } from '#/lib/persistedStore'
import { flag, listed, mapped, number, oneOf, record, shaped, text } from '#/lib/shapes'
import { LEAGUE_TIERS, type LeagueTier } from '#/ui/rules/leagues'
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
    whose: 'account',
    version: 1,
    read: shaped({
      tier: record({ quiz: tier, monch: tier }),
      rows: mapped(record({ seasonId: text, game, tier, points: number, played: number, joinedAt: number, days: listed(text) })),
      settled: mapped(
        record({ seasonId: text, game, rank: number, from: tier, to: tier, gems: number, goldDays: number, at: number, seen: flag }),
      ),
    }),
  }),
)
