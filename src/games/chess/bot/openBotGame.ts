import { START_FEN } from '../rules/board'
import { GameLine } from '../rules/gameLine'
import { useChessStore } from '../table/chessSettingsStore'
import { type BotGameRecord, newBotGame } from './botGame'

/** The game that an address asks for: `resume=1` for the one that waits, else `level` and `colour` of a new one. */
export function openBotGame(asked: URLSearchParams): BotGameRecord {
  const { local, level } = useChessStore.getState()
  // Moves that are not legal would stand in the way of every later one.
  if (asked.get('resume') === '1' && local) return { ...local, moves: new GameLine(START_FEN, local.moves).ucis() }
  const wanted = Number(asked.get('level')) || level
  const colour = asked.get('colour')
  const random = Math.random() < 0.5 ? 'w' : 'b'
  return newBotGame(Math.min(10, Math.max(1, Math.round(wanted))), colour === 'w' || colour === 'b' ? colour : random)
}
