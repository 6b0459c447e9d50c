import { apiRequest, newDeed } from '#/core/net/apiClient'
import { fromServer } from '#/core/net/withoutAccount'
import { onRealtimeEvent } from '#/core/realtime/socket'
import { fieldsOf, listOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { askQueue, leaveQueue } from '../../platform/lobby/queue'
import type { MatchWord } from '../../platform/match/followMatch'
import { type GameMatch, type MatchStep, matchIn, type PresenceBySeat } from '../../platform/match/gameMatch'
import { leaveMatch, matchSince, playAction, setMatchAway, syncMatch } from '../../platform/match/matchCalls'
import { CHESS_TC_IDS, type ChessTimeControl } from '../table/chessSettingsStore'
import type { ChessEndReason } from '../table/chessTables'

export interface ChessVerdict {
  /** `*`: the game counts for nobody. */
  result: '1-0' | '0-1' | '1/2-1/2' | '*'
  reason: ChessEndReason
}

/** By seat: White's, then Black's. */
export type ByColour = readonly [number, number]

export interface ChessMatch extends GameMatch {
  /** False: today's coins were already earned. */
  coins_now?: boolean
}

/** The board of a chess match as the server sends it. */
export interface ChessBoardWire {
  /** UCI, from the standard start. */
  moves: string[]
  /** In ms, as they stood after the last row. */
  clock: ByColour
  tc: ChessTimeControl
  /** Whose draw offer stands. */
  draw_offer: number | null
  verdict: ChessVerdict | null
}

/** One change of a match. */
export interface ChessRow extends MatchStep {
  kind: 'move' | 'offer' | 'decline'
  seat: number
  uci?: string
  san?: string
  clock: ByColour
}

/** What is told with a row. Only what is told is there. */
export interface RowNews {
  drawOffer?: number | null
  verdict?: ChessVerdict | null
  presence?: PresenceBySeat
}

/** A row with what was told with it. */
export interface ChessStep extends MatchStep {
  row: ChessRow
  deadline: number | null
  news: RowNews
}

export interface ChessMoveEvent extends RowNews {
  matchId: number
  row: ChessRow
  deadline: number | null
}

const readClock = (value: unknown): ByColour => {
  const [white = 0, black = 0] = optionalList<number>(value, 'number')
  return [white, black]
}

function readVerdict(value: unknown): ChessVerdict | null {
  const { result, reason } = fieldsOf(value)
  return textOf(result) ? ({ result, reason } as ChessVerdict) : null
}

export function readChessBoard(value: unknown): ChessBoardWire {
  const board = fieldsOf(value)
  return {
    moves: optionalList<string>(board.moves, 'string'),
    clock: readClock(board.clock),
    tc: CHESS_TC_IDS.find((tc) => tc === board.tc) ?? 'blitz',
    draw_offer: numberOf(board.draw_offer),
    verdict: readVerdict(board.verdict),
  }
}

/** Null for what is no row. */
export function readRow(value: unknown): ChessRow | null {
  const row = fieldsOf(value)
  const [version, seat] = [numberOf(row.version), numberOf(row.seat)]
  if (version === null || seat === null) return null
  return { ...row, version, seat, clock: readClock(row.clock) } as ChessRow
}

/** A move of one's own. `version`: what the board showed when it was made. */
export async function playChessMove(id: number, uci: string, version: number): Promise<MatchWord<ChessStep>> {
  const reply = await playAction('chess', id, 'play', { uci, version })
  const [row, match] = [readRow(fieldsOf(reply).row), matchIn(reply)]
  const { draw_offer: drawOffer, verdict } = readChessBoard(match.board)
  const { deadline_at: deadline, result } = match
  return { steps: row ? [{ version: row.version, row, deadline, news: { drawOffer, verdict } }] : [], deadlineAt: deadline, result }
}

export const answerChessDraw = async (id: number, answer: 'offer' | 'accept' | 'decline'): Promise<GameMatch> =>
  matchIn(await playAction('chess', id, 'draw', { answer }))
export const abortChessMatch = async (id: number): Promise<GameMatch> => matchIn(await playAction('chess', id, 'abort'))
/** Resigns. */
export const leaveChessMatch = (id: number): Promise<GameMatch> => leaveMatch('chess', id)
export const setChessAway = (id: number, away = true): Promise<void> => setMatchAway('chess', id, away)

/** The whole match. It throws for one without a board. */
export async function syncChessMatch(id: number): Promise<GameMatch> {
  const match = await syncMatch(id)
  if (!listOf(fieldsOf(match.board).moves, 'string')) throw new Error('the reply holds no board')
  return match
}

/** The rows after a version. */
export async function chessSince(id: number, version: number): Promise<MatchWord<ChessStep>> {
  const { events, board, deadline_at: deadline, result, version: now } = await matchSince(id, version)
  const { draw_offer: drawOffer, verdict } = readChessBoard(board)
  const news = board ? { drawOffer } : {}
  const rows = events.map(readRow).filter((row) => row !== null)
  return {
    steps: rows.map((row) => ({ version: row.version, row, deadline, news })),
    // An end may have no row of its own.
    version: verdict ? Number.POSITIVE_INFINITY : now,
    deadlineAt: deadline,
    result,
  }
}

/** Moves in every chess match that is followed: whoever listens looks for their own. */
export const onChessMove = (listener: (event: ChessMoveEvent) => void): (() => void) =>
  onRealtimeEvent((_, event) => {
    if (event.name !== 'chess.move') return
    const row = readRow(event.row)
    if (!row) return
    listener({
      matchId: Number(event.match_id),
      row,
      deadline: numberOf(event.deadline_at),
      ...('draw_offer' in event && { drawOffer: numberOf(event.draw_offer) }),
      verdict: readVerdict(event.verdict),
      ...(event.presence ? { presence: event.presence as PresenceBySeat } : {}),
    })
  })

/** Looks for an opponent. Null: nobody has come yet, and one asks again. */
export const joinChessQueue = (tc: ChessTimeControl): Promise<GameMatch | null> => askQueue('chess', { tc })
export const leaveChessQueue = () => leaveQueue('chess')

/** The time for which tables of one's own are opened. Null: it wasn't saved. */
export const saveChessTc = (tc: ChessTimeControl): Promise<string | null> =>
  fromServer(null, async () => {
    const tcIn = (reply: unknown) => textOf(fieldsOf(fieldsOf(reply).data).tc)
    const isAnswer = (reply: unknown) => tcIn(reply) !== null
    return tcIn(await apiRequest('/games/chess/settings', { method: 'PUT', json: { tc }, once: newDeed(), isAnswer }))
  })

export { holdMatch as holdPendingMatch, takeHeldMatch as takePendingMatch } from '../../platform/match/heldMatch'
