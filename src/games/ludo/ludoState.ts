import { LUDO_YARD } from './ludoGrid'

export interface LudoRules {
  /** Pawns a seat. */
  pawns: number
  /** The values that bring a pawn out of the yard. */
  exitOn: number[]
  /** A move made with a six gives another roll. */
  sixBonus: boolean
  /** The third six in a row ends the turn without a move. */
  tripleSixBurns: boolean
  /** What a capture earns: another roll, or one more move with the same die. */
  captureBonus: 'extra-roll' | 'free-move'
  /** A pawn that comes home gives another roll. */
  homeBonus: boolean
  /** Two pawns of one seat on a ring square stop all others. */
  blocks: boolean
  /** Kept in saved games. Home always takes the exact count. */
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
  /** The seat numbers in play, 0 to 3, in turn order. */
  seats: number[]
  /** A place in `seats`, not a seat number. */
  turn: number
  /** The rolled value that waits for its move. */
  dice: number | null
  /** Sixes in a row by the seat to move. */
  sixStreak: number
  /** By seat number: the progress of each pawn; empty for a seat that doesn't play. */
  progress: number[][]
  /** The seats that have brought every pawn home, first to last. */
  ranking: number[]
  /** The generator's seed, unsigned 32 bits. */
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

/** The server sends some lists as objects keyed by place. */
const wholes = (list: unknown): number[] => Object.values(Object(list)).filter((item): item is number => Number.isInteger(item))
const whole = (value: unknown): number | null => (Number.isInteger(value) ? (value as number) : null)

/** The game that a server match's `board` describes. Its dice come from the server, so it has no seed. */
export function ludoStateFromWire(board: unknown, cfg = DEFAULT_LUDO_RULES): LudoState {
  const wire: Record<string, unknown> = Object(board)
  const seats = wholes(wire.seats)
  return {
    cfg,
    seats,
    turn: Math.max(0, seats.indexOf(whole(wire.turn) ?? -1)),
    dice: whole(wire.dice),
    sixStreak: whole(wire.six_streak) ?? 0,
    progress: bySeat(seats, (seat) => wholes(Object(wire.progress)[seat])),
    ranking: wholes(wire.ranking),
    rng: 0,
  }
}

/** Whether pawns stand on it for at least two. */
export const isLudoBoard = ({ seats, progress }: LudoState): boolean =>
  seats.length > 1 && seats.every((seat) => (progress[seat]?.length ?? 0) > 0)

export const ludoSeatToMove = (state: LudoState): number => state.seats[state.turn]!

export const isLudoOver = (state: LudoState): boolean => state.ranking.length >= state.seats.length - 1

/** Everybody else has come further. */
export function isLast({ seats, progress }: LudoState, seat: number): boolean {
  const score = (one: number) => progress[one]!.reduce((sum, at) => sum + at + 1, 0)
  return seats.every((other) => other === seat || score(other) > score(seat))
}
