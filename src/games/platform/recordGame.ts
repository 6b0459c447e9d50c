import { recordLeagueGame } from '#/competitions/leagues/leagueDeeds'
import { useHistoryStore } from './historyStore'
import type { GameHistoryRow } from './hub/hubStore'

/** These have no league. */
const LEAGUELESS = ['football', 'yahtzee', 'chess']

/** Writes down a game that has ended. It counts for the leagues that this phone keeps where nobody is signed in. */
export function recordGame(game: Omit<GameHistoryRow, 'id'>): void {
  useHistoryStore.getState().record(game)
  if (!LEAGUELESS.includes(game.game)) recordLeagueGame(game.game, game.outcome === 'win', game.at)
}
