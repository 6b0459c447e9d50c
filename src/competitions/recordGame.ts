import { gameOf } from '#/games/platform/games'
import { useHistoryStore } from '#/games/platform/historyStore'
import type { GameHistoryRow } from '#/games/platform/hub/hubStore'
import { recordLeagueGame } from './leagues/leagueDeeds'

/**
 * Writes down a game that has ended. `match`: the server's, which has its own line for it. It counts for the leagues that this phone keeps
 * where nobody is signed in.
 */
export function recordGame(game: Omit<GameHistoryRow, 'id'>, match?: number): void {
  useHistoryStore.getState().record(game, match)
  if (gameOf(game.game)?.league) recordLeagueGame(game.game, game.outcome === 'win', game.at)
}
