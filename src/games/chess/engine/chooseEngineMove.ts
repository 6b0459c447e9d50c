import { clamp } from '#/lib/clamp'
import type { Board } from '../rules/board'
import { ENGINE_LEVELS } from './engineLevels'
import { pickBookMove } from './openingBook'
import { pickWeighted } from './pickWeighted'
import type { Searcher } from './searcher'

/** From this level on, the bot always plays a mate that it finds. */
const MATING_LEVEL = 3

/** Limits the search of levels without a time limit. Only a board full of queens takes this long. */
const MAX_MS = 3000

interface EngineMove {
  /** 0 if there is none. */
  move: number
  /** From the bot's perspective; 0 for a book move. */
  score: number
  book: boolean
}

/** Returns the bot's move at a level from 1 to 10. `moves`: all moves so far. */
export function chooseEngineMove(
  searcher: Searcher,
  board: Board,
  level: number,
  moves: readonly string[],
  random: () => number = Math.random,
): EngineMove {
  const rank = clamp(level, 1, 10)
  const { depth, noise, slip, ms, book } = ENGINE_LEVELS[rank - 1]!

  const known = moves.length < book ? pickBookMove(moves, random) : null
  const bookMove = known === null ? 0 : board.parseUci(known)
  if (bookMove !== 0) return { move: bookMove, score: 0, book: true }

  if (noise === 0) {
    const { move, score } = searcher.search(board, { depth, ms })
    return { move, score, book: false }
  }

  const scored = searcher.scoreAll(board, depth, MAX_MS)
  const best = scored[0]
  if (!best) return { move: 0, score: 0, book: false }
  if (rank >= MATING_LEVEL && best.score > 29990) return { ...best, book: false }
  if (scored.length > 2 && random() < slip) {
    const worse = scored.slice(Math.floor(scored.length / 2))
    return { ...worse[Math.floor(random() * worse.length)]!, book: false }
  }
  const moveWeight = ({ score }: { score: number }) => Math.exp(Math.max(-2000, score - best.score) / noise)
  return { ...pickWeighted(scored, moveWeight, random), book: false }
}
