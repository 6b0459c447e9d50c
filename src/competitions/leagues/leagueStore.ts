import { create } from 'zustand'
import { kept } from '#/lib/keptStore'
import type { LeagueTier } from '#/ui/rules/leagues'
import type { LeagueRow, LeagueSettlement } from './league'
import type { LeagueKey } from './seasons'

interface LeagueState {
  tier: Record<LeagueKey, LeagueTier>
  /** By season. */
  rows: Record<string, LeagueRow>
  /** By season, or by `srv:` and the server's number. */
  settled: Record<string, LeagueSettlement>
}

/** The person's weeks in the leagues. */
export const useLeagueStore = create<LeagueState>()(
  kept((): LeagueState => ({ tier: { quiz: 'bronze', monch: 'bronze' }, rows: {}, settled: {} }), { name: 'kv.league', version: 1 }),
)
