import { serverNow } from '#/core/net/serverClock'
import type { TextKey } from '#/ui/i18n/translate'
import type { ColourLetter } from '../rules/pieces'

/** The game against the computer, as it is kept: enough to set it up again. */
export interface BotGameRecord {
  /** 1 to 10. */
  level: number
  /** The person's. */
  colour: ColourLetter
  /** In UCI, from the usual start. */
  moves: string[]
  /** How many were given. */
  hints: number
  /** How often moves were taken back. */
  undos: number
  /** In ms since 1970. */
  startedAt: number
}

export const newBotGame = (level: number, colour: ColourLetter): BotGameRecord => ({
  level,
  colour,
  moves: [],
  hints: 0,
  undos: 0,
  startedAt: serverNow(),
})

/** Undoes the person's last move, with the answer to it. */
export function takeBack(moves: readonly string[], colour: ColourLetter): string[] {
  const left = moves.slice(0, -1)
  const turn = left.length % 2 === 0 ? 'w' : 'b'
  return turn === colour ? left : left.slice(0, -1)
}

/** What was kept may be damaged; a game that makes no sense is none. */
export function readBotGame(stored: unknown): BotGameRecord | null {
  const { level, colour, moves, hints, undos, startedAt } = (stored ?? {}) as Record<string, unknown>
  const isLevel = typeof level === 'number' && Number.isInteger(level) && level >= 1 && level <= 10
  if (!isLevel || (colour !== 'w' && colour !== 'b') || !Array.isArray(moves)) return null
  return {
    level,
    colour,
    moves: moves.filter((move) => typeof move === 'string'),
    hints: Number(hints) || 0,
    undos: Number(undos) || 0,
    startedAt: Number(startedAt) || 0,
  }
}

/** The names of the levels, from the first. */
export const LEVEL_KEY: readonly TextKey[] = [
  'chess.level.1',
  'chess.level.2',
  'chess.level.3',
  'chess.level.4',
  'chess.level.5',
  'chess.level.6',
  'chess.level.7',
  'chess.level.8',
  'chess.level.9',
  'chess.level.10',
]
export const levelKey = (level: number): TextKey => LEVEL_KEY[level - 1] ?? 'chess.level.1'
