import type { Takes } from '../fields'
import type { Act } from './act'
import { chess } from './chess'
import { football } from './football'
import { ludo } from './ludo'
import { nard } from './nard'
import { quiz } from './quiz'
import { yahtzee } from './yahtzee'

/** One step of a game: the board after it, and what the wire tells of it. Null: only the match itself shows what has changed. */
export interface Turn<Board> {
  board: Board
  step: Record<string, unknown> | null
}

/** Who does something, when, and the match's version until then. */
export interface Deed {
  seat: number
  now: number
  version: number
}

/** For a game in which players act whosever turn it is, and which keeps the time itself. */
interface Anytime<Board> {
  deadline: (board: Board) => number | null
  /** The next thing that has happened by itself up to now: the house has played, somebody's time has run out. */
  pass: (
    board: Board,
    now: number,
    match: { isHouse: (seat: number) => boolean; version: number },
  ) => (Turn<Board> & { seat: number; at: number }) | null
  /** The event that tells of a step, and what it says besides the match's id. */
  event: string | ((step: Record<string, unknown>) => string)
  news: (board: Board, step: Record<string, unknown>, told: Told) => object
}

/** What every game may tell of a step. */
export interface Told {
  user_id: number | null | undefined
  version: number
  deadline_at: number | null
  presence: Record<string, string>
  /** The match as everybody may see it. */
  card: () => object
}

/** What the app names of a game besides what every match has: all of it is sent. */
export type Sent<Own, Common> = Required<Omit<Own, keyof Common>> & Partial<Common>

/** How a game is played, in pure functions: time, presence, versions and the wire are the matches' business. */
export interface Rules<Board> {
  /** The seats at the table, in the order of their turns. */
  seats: (game: string) => number[]
  /** The path under which the app sends its actions. */
  path: string
  turnMs: number
  /** `settings`: how whoever has opened the table likes to play, as their app has saved it. `players`: the same of each, by seat. */
  begin: (
    seats: number[],
    seed: number,
    start: {
      now: number
      settings: Record<string, unknown>
      players?: { isHouse: boolean; settings: Record<string, unknown> }[]
    },
  ) => Board
  /** Whose turn it is; null when the game is over. */
  turn: (board: Board) => number | null
  /** Where all play at once: whether a player still has something to do. */
  waitsFor?: (board: Board, seat: number) => boolean
  /** Where more than two play: whether a player has their place already, while the others play on. */
  isPlaced?: (board: Board, seat: number) => boolean
  /** What the player whose turn it is may do, by the names of the wire. */
  actions: Record<string, Act<Board>>
  /** Which of them also come over the socket. */
  spoken: readonly string[]
  /** What the reply to an action says besides the match. */
  reply?: (action: string, steps: readonly object[]) => object
  /** How players tell that they step away; missing where they don't. */
  away?: Takes
  /** What the house does in place of a player. */
  play: (board: Board) => Turn<Board>
  /** In place of `turnMs` and `play`. */
  anytime?: Anytime<Board>
  /** The seats of a game that is over, first to last; none when it counts for nobody. */
  places: (board: Board) => number[]
  isDrawn?: (board: Board) => boolean
  /** Chance says who gets the first seat, and not who came first. */
  mixes?: boolean
  /** What the match tells besides its basics, and what of that goes with the steps since a version. */
  view: (board: Board) => object
  since?: (board: Board) => object
  /** The same of each player, and what only they themselves are told. */
  player?: (board: Board, seat: number, player: { isHouse: boolean; left: boolean }) => object
  own?: (board: Board, seat: number, left: boolean) => object
  /** How each of the player's questions went, for the list of running matches. */
  pips?: (board: Board, seat: number) => string[]
  /** Where two play: what a player is told of the other. */
  facing?: (board: Board, seat: number) => object
  /** What a player's line in the result says besides, or in place of the usual. */
  pays?: (board: Board, seat: number) => object
  /** What somebody has achieved in a game that is over, by the names under which badges count it. */
  feats?: (board: Board, seat: number, won: boolean, steps: readonly object[]) => Record<string, number>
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
  spoken: [],
  play: () => ({ board: null, step: {} }),
  places: () => [],
  view: () => ({}),
}

/** A game's rules are a file here and a line in this list. */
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
