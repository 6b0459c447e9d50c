import { clamp } from '#/lib/clamp'
import { START_FEN } from '../rules/board'
import { GameLine } from '../rules/gameLine'
import { useChessStore } from '../table/chessSettingsStore'
import { type BotGameRecord, newBotGame } from './botGame'

/** The game for an address: the stored one for `resume=1`, or else a new one with `level` and `color`. */
export function openBotGame(query: URLSearchParams): BotGameRecord {
  const { local, level } = useChessStore.getState()
  // Drops everything from the first illegal move on, which would make all later moves fail.
  if (query.get('resume') === '1' && local) return { ...local, moves: new GameLine(START_FEN, local.moves).ucis() }
  const wanted = Number(query.get('level')) || level
  const color = query.get('colour')
  const random = Math.random() < 0.5 ? 'w' : 'b'
  return newBotGame(clamp(Math.round(wanted), 1, 10), color === 'w' || color === 'b' ? color : random)
}
