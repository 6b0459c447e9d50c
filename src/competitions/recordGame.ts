import { gameOf } from '#/games/platform/games'
import { useHistoryStore } from '#/games/platform/historyStore'
import type { GameHistoryRow } from '#/games/platform/hub/hubStore'
import { recordLeagueGame } from './leagues/leagueActions'

/**
 * Records a finished match in the history. `match`: its id on the server, which has its own row. For signed-out users, it also counts for
 * the leagues on the phone.
 */
export function recordGame(game: Omit<GameHistoryRow, 'id'>, match?: number): void {
  useHistoryStore.getState().record(game, match)
  if (gameOf(game.game)?.league) recordLeagueGame(game.game, game.outcome === 'win', game.at)
}
