import type { TextKey } from '#/core/i18n/translate'
import {
  type GameMatch,
  isArranged,
  type MatchPlayer,
  type MatchResult,
  ownSeat,
  type PresenceBySeat,
  presenceOf,
} from '../../platform/match/gameMatch'
import type { SayPhrase } from '../../platform/sayPhrases'
import type { ColorLetter } from '../rules/pieces'
import type { ChessTimeControl } from '../table/chessSettingsStore'
import type { ChessOutcome } from '../table/chessTables'
import { type ByColor, type ChessMatch, type ChessVerdict, parseChessBoard } from './chessApi'

/** The visible data of a match, except for its moves. */
export interface ChessMatchView {
  players: readonly MatchPlayer[]
  presence: PresenceBySeat
  /** Remaining time of each side after the last row, in ms. */
  clock: ByColor
  /** When the side to move runs out of time, in server time. */
  deadline: number | null
  /** The seat that has offered a draw. */
  drawOffer: number | null
  verdict: ChessVerdict | null
  state: GameMatch['state']
  /** Null until the server has settled the match. */
  result: MatchResult | null
  tc: ChessTimeControl
  phrases: readonly SayPhrase[]
  /** False: the user has already earned today's coins. */
  coinsNow: boolean
  isArranged: boolean
}

export interface ChessMatchState {
  /** `gone`: the match doesn't exist or can't be reached. */
  phase: 'booting' | 'playing' | 'over' | 'gone'
  /** The user watches and has no seat, even in one of their own matches. */
  watching: boolean
  /** Null while booting. */
  view: ChessMatchView | null
  /** Confirmed moves, in UCI. */
  moves: readonly string[]
  /** The user's own move until the server confirms it. */
  pending: string | null
  /** Version of the last row or snapshot. */
  version: number
  /** Number of spectators. */
  crowd: number
  notice: TextKey | null
  /** The ply of an earlier position that the user is looking at; null for the current one. */
  reviewPly: number | null
  /** The match was opened before the first move. */
  fresh: boolean
}

export function toChessMatchView(match: ChessMatch): ChessMatchView {
  const { clock, draw_offer, verdict, tc } = parseChessBoard(match.board)
  const { players, deadline_at, state, result, phrases, coins_now } = match
  return {
    players,
    presence: presenceOf(players),
    clock,
    deadline: deadline_at,
    drawOffer: draw_offer,
    verdict,
    state,
    result,
    tc,
    phrases,
    coinsNow: coins_now !== false,
    isArranged: isArranged(match),
  }
}

export const isViewOver = ({ verdict, state }: ChessMatchView): boolean => verdict !== null || state === 'done' || state === 'void'
export const isMatchOver = ({ phase, view }: ChessMatchState): boolean => phase === 'over' || (view !== null && isViewOver(view))

/** The user's seat; null for spectators. */
export const mySeatIn = ({ watching, view }: ChessMatchState): number | null => view && ownSeat(view, watching)

export const colorOf = (seat: number | null): ColorLetter => (seat === 1 ? 'b' : 'w')
/** The seat to move after the confirmed moves. */
export const seatToMove = ({ moves }: Pick<ChessMatchState, 'moves'>): number => moves.length % 2
/** True until both sides have moved. Before that, only the clock of a daily game runs. */
export const isOpening = ({ moves }: Pick<ChessMatchState, 'moves'>): boolean => moves.length < 2

export const canMove = (state: ChessMatchState): boolean =>
  state.pending === null && !isMatchOver(state) && mySeatIn(state) === seatToMove(state)

interface SeatClock {
  /** In ms. */
  left: number
  running: boolean
  low: boolean
}

const LOW_MS = 10_000

/** The clock of a seat; null if a daily game shows none. `left`: ms until the deadline. */
export function seatClock(state: ChessMatchState, seat: number, left: number): SeatClock | null {
  const { view } = state
  if (!view) return null
  // A move counts only once the server has it, so until then the time goes on.
  const running = !isMatchOver(state) && seatToMove(state) === seat && (!isOpening(state) || view.tc === 'daily')
  const counts = running && view.deadline !== null
  if (view.tc === 'daily') return counts ? { left, running, low: false } : null
  // After a timeout, the server doesn't send new clocks. The side to move has no time left.
  const isUp = view.verdict?.reason.startsWith('flag') && seatToMove(state) === seat
  const shown = counts ? left : isUp ? 0 : (view.clock[seat] ?? 0)
  return { left: shown, running, low: counts && left <= LOW_MS }
}

/** The result from the user's perspective: by seat for a player, neutral for a spectator. */
export function outcomeOf({ verdict, state }: ChessMatchView, seat: number | null): ChessOutcome {
  if (verdict?.result === '*' || state === 'void') return 'void'
  if (!verdict) return 'over'
  const winner = verdict.result === '1-0' ? 0 : verdict.result === '0-1' ? 1 : null
  if (winner === null) return 'draw'
  if (seat === null) return winner === 0 ? 'whiteWon' : 'blackWon'
  return winner === seat ? 'win' : 'lose'
}
