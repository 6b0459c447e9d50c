import { START_FEN } from '../rules/board'
import { GameLine } from '../rules/gameLine'
import { useChessStore } from '../table/chessSettingsStore'
import { type BotGameRecord, newBotGame } from './botGame'

/** The game for an address: the stored one for `resume=1`, or else a new one with `level` and `colour`. */
export function openBotGame(asked: URLSearchParams): BotGameRecord {
  const { local, level } = useChessStore.getState()
  // Drops everything from the first illegal move on, which would make all later moves fail.
  if (asked.get('resume') === '1' && local) return { ...local, moves: new GameLine(START_FEN, local.moves).ucis() }
  const wanted = Number(asked.get('level')) || level
  const colour = asked.get('colour')
  const random = Math.random() < 0.5 ? 'w' : 'b'
  return newBotGame(Math.min(10, Math.max(1, Math.round(wanted))), colour === 'w' || colour === 'b' ? colour : random)
}
