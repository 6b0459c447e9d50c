import { fieldsOf, mapOf } from '#/lib/readFields'
import { LUDO_YARD } from './ludoGrid'

export interface LudoRules {
  /** Number of pawns per seat. */
  pawns: number
  /** The rolls with which a pawn can leave the yard. */
  exitOn: number[]
  /** After a six, the player rolls again. */
  sixBonus: boolean
  /** The third six in a row ends the turn without a move. */
  tripleSixBurns: boolean
  /** The reward for a capture: another roll, or another move with the same roll. */
  captureBonus: 'extra-roll' | 'free-move'
  /** After bringing a pawn home, the player rolls again. */
  homeBonus: boolean
  /** Two pawns of the same seat on a ring square block all other seats. */
  blocks: boolean
  /** Unused, but part of saved games. Reaching home always needs the exact number. */
  exactFinish: boolean
}

export const DEFAULT_LUDO_RULES: LudoRules = {
  pawns: 4,
  exitOn: [6],
  sixBonus: true,
  tripleSixBurns: true,
  captureBonus: 'extra-roll',
  homeBonus: true,
  blocks: true,
  exactFinish: true,
}

export interface LudoState {
  cfg: LudoRules
  /** The seat numbers in the game, 0 to 3, in turn order. */
  seats: number[]
  /** An index in `seats`, not a seat number. */
  turn: number
  /** The rolled value, until it is used. */
  dice: number | null
  /** Number of sixes in a row for the current seat. */
  sixStreak: number
  /** The progress of each pawn, by seat number. Empty for seats without a player. */
  progress: number[][]
  /** Seats that have brought all pawns home, in order. */
  ranking: number[]
  /** The random generator's seed, as an unsigned 32-bit integer. */
  rng: number
}

const bySeat = (seats: number[], pawnsOf: (seat: number) => number[]) =>
  [0, 1, 2, 3].map((seat) => (seats.includes(seat) ? pawnsOf(seat) : []))

export function newLudoGame(seats: number[], seed: number, cfg = DEFAULT_LUDO_RULES): LudoState {
  return {
    cfg,
    seats,
    turn: 0,
    dice: null,
    sixStreak: 0,
    progress: bySeat(seats, () => Array<number>(cfg.pawns).fill(LUDO_YARD)),
    ranking: [],
    rng: seed >>> 0,
  }
}

const integerOrNull = (value: unknown): number | null => (Number.isInteger(value) ? (value as number) : null)
/** Accepts maps with numeric keys, because the server sends some lists that way. */
const readIntegers = (list: unknown): number[] => Object.values(mapOf(list, integerOrNull))

/** Reads the `board` of an online match. The server rolls the die, so there is no seed. */
export function ludoStateFromWire(board: unknown, cfg = DEFAULT_LUDO_RULES): LudoState {
  const wire = fieldsOf(board)
  const seats = readIntegers(wire.seats)
  return {
    cfg,
    seats,
    turn: Math.max(0, seats.indexOf(integerOrNull(wire.turn) ?? -1)),
    dice: integerOrNull(wire.dice),
    sixStreak: integerOrNull(wire.six_streak) ?? 0,
    progress: bySeat(seats, (seat) => mapOf(wire.progress, readIntegers)[seat] ?? []),
    ranking: readIntegers(wire.ranking),
    rng: 0,
  }
}

/** Whether the board has at least two seats, and all of them have pawns. */
export const isLudoBoard = ({ seats, progress }: LudoState): boolean =>
  seats.length > 1 && seats.every((seat) => (progress[seat]?.length ?? 0) > 0)

export const ludoSeatToMove = (state: LudoState): number => state.seats[state.turn]!

export const isLudoOver = (state: LudoState): boolean => state.ranking.length >= state.seats.length - 1

/** Whether all other seats are ahead of this one. */
export function isLast({ seats, progress }: LudoState, seat: number): boolean {
  const totalProgress = (player: number) => progress[player]!.reduce((sum, at) => sum + at + 1, 0)
  return seats.every((other) => other === seat || totalProgress(other) > totalProgress(seat))
}
