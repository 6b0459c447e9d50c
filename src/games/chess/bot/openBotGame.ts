import { useChessStore } from '../table/chessSettingsStore'
import { type BotGameRecord, newBotGame } from './botGame'

/** The game that an address asks for: `resume=1` for the one that waits, else `level` and `colour` of a new one. */
export function openBotGame(asked: URLSearchParams): BotGameRecord {
  const { local, level } = useChessStore.getState()
  if (asked.get('resume') === '1' && local) return local
  const wanted = Number(asked.get('level')) || level
  const colour = asked.get('colour')
  const random = Math.random() < 0.5 ? 'w' : 'b'
  return newBotGame(Math.min(10, Math.max(1, Math.round(wanted))), colour === 'w' || colour === 'b' ? colour : random)
}
