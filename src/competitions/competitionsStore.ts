import { create } from 'zustand'
import { forgetWithOwner } from '#/lib/keptStore'
import type { Person } from '#/people/person'
import type { BoardNewsItem } from './boardNews'
import type { Cup, CupRow } from './cups/cup'
import type { LeagueGroupRow, ServerLeague } from './leagues/league'
import type { LeagueKey } from './leagues/seasons'
import type { MonthChampion, RankAward, RankingBoard } from './rankingBoard'

interface Competitions {
  /** By their ids; null before the first answer. */
  cups: Record<string, Cup> | null
  /** The last time, they didn't come. */
  cupsLost: boolean
  cupBoards: Record<string, CupRow[]>
  cupPodiums: Record<string, Person[]>
  leagues: Partial<Record<LeagueKey, ServerLeague>>
  /** The groups, by season and tier: `quiz-2026-01-02:gold`. */
  leagueFields: Record<string, LeagueGroupRow[]>
  /** The ranking boards and what has moved on them, by game and period: `quiz:week`. */
  rankings: Record<string, RankingBoard>
  boardNews: Record<string, BoardNewsItem[]>
  /** By game, the latest month first. */
  months: Record<string, MonthChampion[]>
  /** Null before the first answer. */
  awards: RankAward[] | null
}

/** What the server says of cups, leagues and rankings. Read in each run: `competitionApi.ts`. */
export const useCompetitions = create<Competitions>()(() => ({
  cups: null,
  cupsLost: false,
  cupBoards: {},
  cupPodiums: {},
  leagues: {},
  leagueFields: {},
  rankings: {},
  boardNews: {},
  months: {},
  awards: null,
}))
forgetWithOwner(useCompetitions)
