import { create } from 'zustand'
import { useHasSession } from '#/core/session/tokens'
import { resetPerUser } from '#/core/storage/persistedStore'
import type { Person } from '#/people/person'
import type { BoardNewsItem } from './boardNews'
import type { Cup, CupRow } from './cups/cup'
import type { LeagueGroupRow, ServerLeague } from './leagues/league'
import type { LeagueKey } from './leagues/seasons'
import type { MonthChampion, RankAward, RankingBoard } from './rankingBoard'

interface Competitions {
  /** By id; null before the first response. A cup that was opened by its link may come before the others. */
  cups: Record<string, Cup> | null
  /** Whether the list of cups has failed to load. Null before its first response, and false for good once it is there. */
  cupsLost: boolean | null
  cupBoards: Record<string, CupRow[]>
  cupPodiums: Record<string, Person[]>
  /** Null before the first response. */
  leagues: Partial<Record<LeagueKey, ServerLeague>> | null
  /** The groups by season and tier: `quiz-2026-01-02:gold`. */
  leagueFields: Record<string, LeagueGroupRow[]>
  /** Leaderboards and their changes, by game and period: `quiz:week`. */
  rankings: Record<string, RankingBoard>
  boardNews: Record<string, BoardNewsItem[]>
  /** By game, the latest month first. */
  months: Record<string, MonthChampion[]>
  /** Null before the first response. */
  awards: RankAward[] | null
}

/** Cups, leagues and leaderboards from the server. Loaded in each run by `competitionApi.ts`. */
export const useCompetitions = create<Competitions>()(() => ({
  cups: null,
  cupsLost: null,
  cupBoards: {},
  cupPodiums: {},
  leagues: null,
  leagueFields: {},
  rankings: {},
  boardNews: {},
  months: {},
  awards: null,
}))
resetPerUser(useCompetitions)

/** Which lists the server hasn't sent yet. Without an account, the phone has its own. */
export function useMissingLists(): { cups: boolean; leagues: boolean } {
  const hasAccount = useHasSession()
  const { cupsLost, leagues } = useCompetitions()
  return { cups: hasAccount && cupsLost !== false, leagues: hasAccount && !leagues }
}
