import type { Takes } from '../fields'
import { chess } from './chess'
import type { Act } from './defineAct'
import { football } from './football'
import { ludo } from './ludo'
import { nard } from './nard'
import { quiz } from './quiz'
import { yahtzee } from './yahtzee'

/** One step of a game: the new board, and the data that is sent about the step. Null: the change shows only in the match itself. */
export interface Turn<Board> {
  board: Board
  step: Record<string, unknown> | null
}

/** The acting seat, the time, and the match's version before the action. */
export interface Operation {
  seat: number
  now: number
  version: number
}

/** For games in which players act at any time, and which manage the time themselves. */
interface Anytime<Board> {
  deadline: (board: Board) => number | null
  /** The next event that has happened by itself until now, such as a computer move or a timeout. */
  nextEvent: (
    board: Board,
    now: number,
    match: { isBot: (seat: number) => boolean; version: number },
  ) => (Turn<Board> & { seat: number; at: number }) | null
  /** The event that announces a step, and its data besides the match's id. */
  event: string | ((step: Record<string, unknown>) => string)
  eventData: (board: Board, step: Record<string, unknown>, told: Told) => object
}

/** Data that any game may send about a step. */
export interface Told {
  user_id: number | null | undefined
  version: number
  deadline_at: number | null
  presence: Record<string, string>
  /** The match as everybody may see it. */
  card: () => object
}

/** The fields that the app reads for this game besides those of every match. All of them are sent. */
export type Sent<Own, Common> = Required<Omit<Own, keyof Common>> & Partial<Common>

/** A game's rules as pure functions. The match handles time, presence, versions and the protocol. */
export interface Rules<Board> {
  /** The seats in playing order. */
  seats: (game: string) => number[]
  /** The path under which the app sends its actions. */
  path: string
  turnMs: number
  /**
   * `settings`: the host's saved settings of this game. `players`: the settings of each player, by seat. `earlier`: the boards of all matches
   * that the users among them have played in this game, the latest last.
   */
  startBoard: (
    seats: number[],
    seed: number,
    start: {
      now: number
      settings: Record<string, unknown>
      players?: { isBot: boolean; settings: Record<string, unknown> }[]
      earlier?: Board[]
    },
  ) => Board
  /** The seat whose turn it is; null when the game is over. */
  seatToPlay: (board: Board) => number | null
  /** In games where all play at once: whether a player still has something to do. */
  waitsFor?: (board: Board, seat: number) => boolean
  /** Whether the player has finished and the match's state for them is `waiting`. */
  onlyWaits?: (board: Board, seat: number) => boolean
  /** With more than two players: whether a player has finished while the others play on. */
  isPlaced?: (board: Board, seat: number) => boolean
  /** Actions of the player whose turn it is, by their names in the protocol. */
  actions: Record<string, Act<Board>>
  /** Actions that can also be sent over the socket. */
  spoken: readonly string[]
  /** Data that the response to an action has besides the match. */
  replyFields?: (action: string, steps: readonly object[]) => object
  /** Fields with which players report that they step away, if the game has that. */
  away?: Takes
  /** The computer's move for a player. */
  playBotMove: (board: Board) => Turn<Board>
  /** Replaces `turnMs` and `playBotMove`. */
  anytime?: Anytime<Board>
  /** Seats of a finished game, the winner first; empty when it counts for nobody. */
  finalPlaces: (board: Board) => number[]
  isDrawn?: (board: Board) => boolean
  /** Seats are assigned at random instead of by order of arrival. */
  mixes?: boolean
  /** The match's data besides the common fields, and the part of it that is sent with the steps since a version. `pays`: the viewer gets coins. */
  matchView: (board: Board, pays: boolean) => object
  changesView?: (board: Board) => object
  /** The same for each player, and the data that only the player gets. */
  playerView?: (board: Board, seat: number, player: { isBot: boolean; left: boolean }) => object
  ownView?: (board: Board, seat: number, left: boolean) => object
  /** The result of each of the player's questions, for the list of running matches. */
  pips?: (board: Board, seat: number) => string[]
  /** With two players: what a player learns about the opponent. */
  opponentView?: (board: Board, seat: number) => object
  /** Fields that a player's line in the result has besides, or in place of, the usual ones. */
  resultFields?: (board: Board, seat: number) => object
  /** Achievements in a finished game, by the names under which badges count them. */
  achievements?: (board: Board, seat: number, won: boolean, steps: readonly object[]) => Record<string, number>
  /** Data of a running game for the list of tables. */
  tableView?: (board: Board, userOf: (seat: number) => number | null) => object
}

// biome-ignore lint/suspicious/noExplicitAny: only a game's own rules know its board
type AnyRules = Rules<any>

/** For a game without rules here: players can sit down, and the match ends void when its time is up. */
const untold: Rules<null> = {
  seats: () => [0, 1],
  path: '',
  turnMs: 5 * 60_000,
  startBoard: () => null,
  seatToPlay: () => null,
  actions: {},
  spoken: [],
  playBotMove: () => ({ board: null, step: {} }),
  finalPlaces: () => [],
  matchView: () => ({}),
}

/** To add a game's rules, add a file and a line in this list. */
const RULES: Record<string, AnyRules> = {
  monch: ludo,
  monch2: ludo,
  chess,
  football,
  nard,
  quiz,
  yahtzee,
}

export const rulesOf = (game: string): AnyRules => RULES[game] ?? untold
/** The rules by the path under which the app plays. */
export const RULES_BY_PATH = new Map(Object.values(RULES).map((rules) => [rules.path, rules]))
