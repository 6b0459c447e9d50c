import { ludo } from './ludo'

/** One step of a game: the board after it, and what the wire tells of it. */
export interface Turn<Board> {
  board: Board
  step: Record<string, unknown>
}

/** How a game is played, in pure functions: time, presence, versions and the wire are the matches' business. */
export interface Rules<Board> {
  /** The seats at the table, in the order of their turns. */
  seats: (game: string) => number[]
  /** The path under which the app sends its actions. */
  path: string
  turnMs: number
  begin: (seats: number[], seed: number) => Board
  /** Whose turn it is; null when the game is over. */
  turn: (board: Board) => number | null
  /** What the player whose turn it is may do, by the names of the wire. `null`: not now. */
  actions: Record<string, (board: Board, data: Record<string, unknown>) => Turn<Board> | null>
  /** What the house does in place of a player. */
  play: (board: Board) => Turn<Board>
  /** The seats of a game that is over, first to last. */
  places: (board: Board) => number[]
  /** The board as the wire has it. */
  view: (board: Board) => unknown
  /** What the list of tables tells of a running game. */
  live?: (board: Board, userOf: (seat: number) => number | null) => object
}

// biome-ignore lint/suspicious/noExplicitAny: only a game's own rules know its board
type AnyRules = Rules<any>

/** For a game whose rules aren't here yet: people sit down, and the match ends void when its time is up. */
const untold: Rules<null> = {
  seats: () => [0, 1],
  path: '',
  turnMs: 5 * 60_000,
  begin: () => null,
  turn: () => null,
  actions: {},
  play: () => ({ board: null, step: {} }),
  places: () => [],
  view: () => ({}),
}

/** A game's rules are a file here and a line in this list. */
const RULES: Record<string, AnyRules> = {
  monch: ludo,
  monch2: ludo,
}

export const rulesOf = (game: string): AnyRules => RULES[game] ?? untold
/** Every action of every game, for the list of what is answered over the socket. */
export const GAME_ACTIONS = [...new Set(Object.values(RULES).flatMap(({ actions }) => Object.keys(actions)))]
