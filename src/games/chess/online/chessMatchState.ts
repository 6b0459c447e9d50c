import type { TextKey } from '#/ui/i18n/translate'
import {
  type GameMatch,
  type MatchPlayer,
  type MatchResult,
  ownSeat,
  type PresenceBySeat,
  presenceOf,
} from '../../platform/match/gameMatch'
import type { SayPhrase } from '../../platform/sayPhrases'
import type { ColourLetter } from '../rules/pieces'
import type { ChessTimeControl } from '../table/chessSettingsStore'
import type { ChessOutcome } from '../table/chessTables'
import { type ByColour, type ChessMatch, type ChessVerdict, readChessBoard } from './chessApi'

/** What the screen shows of a match besides its moves. */
export interface ChessMatchView {
  players: readonly MatchPlayer[]
  presence: PresenceBySeat
  /** What each side had left at the last row, in ms. */
  clock: ByColour
  /** When the side to move runs out of time, by the server's clock. */
  deadline: number | null
  /** The seat whose draw offer stands. */
  drawOffer: number | null
  verdict: ChessVerdict | null
  state: GameMatch['state']
  /** Once it is settled. */
  result: MatchResult | null
  tc: ChessTimeControl
  phrases: readonly SayPhrase[]
  /** False: today's coins were already earned. */
  coinsNow: boolean
}

export interface ChessMatchState {
  /** `gone`: there is no such match, or no way to it. */
  phase: 'booting' | 'playing' | 'over' | 'gone'
  /** Who watches sits nowhere, even at a table of their own. */
  watching: boolean
  /** Null while booting. */
  view: ChessMatchView | null
  /** The confirmed ones, in UCI. */
  moves: readonly string[]
  /** The person's own move, on its way. */
  pending: string | null
  /** Of the last row or snapshot. */
  version: number
  /** How many look on. */
  crowd: number
  notice: TextKey | null
  /** The ply that the person looks back at; null for the present. */
  reviewPly: number | null
  /** It was opened before anybody had moved. */
  fresh: boolean
}

export function toChessMatchView(match: ChessMatch): ChessMatchView {
  const { clock, draw_offer, verdict, tc } = readChessBoard(match.board)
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
  }
}

export const isViewOver = ({ verdict, state }: ChessMatchView): boolean => verdict !== null || state === 'done' || state === 'void'
export const isMatchOver = ({ phase, view }: ChessMatchState): boolean => phase === 'over' || (view !== null && isViewOver(view))

/** Where the person sits; null for who looks on. */
export const mySeatIn = ({ watching, view }: ChessMatchState): number | null => view && ownSeat(view, watching)

export const colourOf = (seat: number | null): ColourLetter => (seat === 1 ? 'b' : 'w')
/** Whose turn it is, by seat, once the confirmed moves are made. */
export const seatToMove = ({ moves }: Pick<ChessMatchState, 'moves'>): number => moves.length % 2
/** Until both sides have moved no clock runs. */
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

/** Null where a daily game shows none. `left`: until the deadline, in ms. */
export function seatClock(state: ChessMatchState, seat: number, left: number): SeatClock | null {
  const { view, pending } = state
  if (!view) return null
  const running = !isMatchOver(state) && pending === null && seatToMove(state) === seat && !isOpening(state)
  const counts = running && view.deadline !== null
  if (view.tc === 'daily') return counts ? { left, running, low: false } : null
  // Nothing tells the clocks of a game that time has ended: who had to move has none left.
  const isUp = view.verdict?.reason.startsWith('flag') && seatToMove(state) === seat
  const shown = counts ? left : isUp ? 0 : (view.clock[seat] ?? 0)
  return { left: shown, running, low: counts && left <= LOW_MS }
}

/** How the game ended for who sees it: a player by their seat, or somebody who looks on. */
export function outcomeOf({ verdict, state }: ChessMatchView, seat: number | null): ChessOutcome {
  const result = verdict?.result
  if (result === '*' || state === 'void') return 'void'
  const winner = result === '1-0' ? 0 : result === '0-1' ? 1 : null
  if (winner === null) return seat === null || result === '1/2-1/2' ? 'draw' : 'lose'
  if (seat === null) return winner === 0 ? 'whiteWon' : 'blackWon'
  return winner === seat ? 'win' : 'lose'
}
