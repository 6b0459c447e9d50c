import { serverNow } from '#/core/clock/serverClock'
import type { TextKey } from '#/core/i18n/translate'
import { fieldsOf, listOf } from '#/lib/readFields'
import type { ColorLetter } from '../rules/pieces'

/** A game against the computer in the form in which it is stored. */
export interface BotGameRecord {
  /** 1 to 10. */
  level: number
  /** The user's colour. */
  colour: ColorLetter
  /** In UCI, from the standard starting position. */
  moves: string[]
  /** Number of hints given. */
  hints: number
  /** Number of undos. */
  undos: number
  /** In ms since 1970. */
  startedAt: number
}

export const newBotGame = (level: number, colour: ColorLetter): BotGameRecord => ({
  level,
  colour,
  moves: [],
  hints: 0,
  undos: 0,
  startedAt: serverNow(),
})

/** Undoes the user's last move and the reply to it. */
export function takeBack(moves: readonly string[], color: ColorLetter): string[] {
  const left = moves.slice(0, -1)
  const turn = left.length % 2 === 0 ? 'w' : 'b'
  return turn === color ? left : left.slice(0, -1)
}

/** Reads a stored game. Returns null if it is damaged. */
export function parseBotGame(stored: unknown): BotGameRecord | null {
  const { level, colour, hints, undos, startedAt, ...rest } = fieldsOf(stored)
  const moves = listOf<string>(rest.moves, 'string')
  const isLevel = typeof level === 'number' && Number.isInteger(level) && level >= 1 && level <= 10
  if (!isLevel || (colour !== 'w' && colour !== 'b') || !moves) return null
  return {
    level,
    colour,
    moves,
    hints: Number(hints) || 0,
    undos: Number(undos) || 0,
    startedAt: Number(startedAt) || 0,
  }
}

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
