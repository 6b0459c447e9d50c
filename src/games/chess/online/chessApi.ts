import { apiRequest, hasFields } from '#/core/net/request/apiClient'
import { queuedWrite } from '#/core/net/writing/writeQueue'
import { onRealtimeEvent } from '#/core/realtime/socket'
import { fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { joinQueue } from '../../platform/lobby/queue'
import type { MatchUpdate } from '../../platform/match/followMatch'
import { type GameMatch, type MatchStep, matchIn, type PresenceBySeat } from '../../platform/match/gameMatch'
import { actionPath, leaveMatch, matchSince, playAction, syncMatch } from '../../platform/match/matchCalls'
import { CHESS_TC_IDS, type ChessTimeControl, useChessStore } from '../table/chessSettingsStore'
import type { ChessEndReason } from '../table/chessTables'

export interface ChessVerdict {
  /** `*`: the game doesn't count. */
  result: '1-0' | '0-1' | '1/2-1/2' | '*'
  reason: ChessEndReason
}

/** By seat: White, then Black. */
export type ByColor = readonly [number, number]

export interface ChessMatch extends GameMatch {
  /** False: the user has already earned today's coins. */
  coins_now?: boolean
}

/** The board of a chess match in the server's format. */
export interface ChessBoardWire {
  /** In UCI, from the standard starting position. */
  moves: string[]
  /** Remaining time in ms after the last row. */
  clock: ByColor
  tc: ChessTimeControl
  /** The seat that has offered a draw. */
  draw_offer: number | null
  verdict: ChessVerdict | null
}

/** One event of a match. */
export interface ChessRow extends MatchStep {
  kind: 'move' | 'offer' | 'decline'
  seat: number
  uci?: string
  san?: string
  clock: ByColor
}

/** Changes that the server sent with a row. Missing fields haven't changed. */
export interface RowUpdates {
  drawOffer?: number | null
  verdict?: ChessVerdict | null
  presence?: PresenceBySeat
}

/** A row with the changes that the server sent with it. */
export interface ChessStep extends MatchStep {
  row: ChessRow
  deadline: number | null
  updates: RowUpdates
}

export interface ChessMoveEvent extends RowUpdates {
  matchId: number
  row: ChessRow
  deadline: number | null
}

const readClock = (value: unknown): ByColor => {
  const [white = 0, black = 0] = optionalList<number>(value, 'number')
  return [white, black]
}

function readVerdict(value: unknown): ChessVerdict | null {
  const { result, reason } = fieldsOf(value)
  return textOf(result) ? ({ result, reason } as ChessVerdict) : null
}

export function parseChessBoard(value: unknown): ChessBoardWire {
  const board = fieldsOf(value)
  return {
    moves: optionalList<string>(board.moves, 'string'),
    clock: readClock(board.clock),
    tc: CHESS_TC_IDS.find((tc) => tc === board.tc) ?? 'blitz',
    draw_offer: numberOf(board.draw_offer),
    verdict: readVerdict(board.verdict),
  }
}

/** Returns null for an invalid row. */
export function parseChessRow(value: unknown): ChessRow | null {
  const row = fieldsOf(value)
  const [version, seat] = [numberOf(row.version), numberOf(row.seat)]
  if (version === null || seat === null) return null
  return { ...row, version, seat, clock: readClock(row.clock) } as ChessRow
}

/** Sends the user's move. `version`: the match version that the board showed at that time. */
export async function playChessMove(id: number, uci: string, version: number): Promise<MatchUpdate<ChessStep>> {
  const reply = await playAction('chess', id, 'play', { uci, version })
  const [row, match] = [parseChessRow(fieldsOf(reply).row), matchIn(reply)]
  const { draw_offer: drawOffer, verdict } = parseChessBoard(match.board)
  const { deadline_at: deadline, result } = match
  return { steps: row ? [{ version: row.version, row, deadline, updates: { drawOffer, verdict } }] : [], deadlineAt: deadline, result }
}

const lateMoves = queuedWrite<{ id: number; uci: string; version: number }>('chess.move', {
  changes: ['games'],
  dedupeKey: ({ id }) => id,
  call: ({ id, uci, version }) => ({ path: actionPath('chess', id, 'play'), json: { uci, version } }),
  onRefused: null,
})
/** For a move that hasn't been confirmed when the user leaves the board. If it has arrived meanwhile, the server refuses the second one. */
export const sendMoveLater = lateMoves.enqueue
/** Takes a waiting move back, because the board with its position is open again. Null if there is none. */
export function takeLateMove(id: number, version: number): string | null {
  const late = lateMoves.pending().find(({ data }) => data.id === id && data.version === version)?.data
  if (late) void lateMoves.cancel(late)
  return late?.uci ?? null
}

export const answerChessDraw = async (id: number, answer: 'offer' | 'accept' | 'decline'): Promise<GameMatch> =>
  matchIn(await playAction('chess', id, 'draw', { answer }))
export const abortChessMatch = async (id: number): Promise<GameMatch> => matchIn(await playAction('chess', id, 'abort'))
/** Resigns. */
export const leaveChessMatch = (id: number): Promise<GameMatch> => leaveMatch('chess', id)

/** Loads the whole match. Throws if the response contains no board. */
export async function syncChessMatch(id: number): Promise<GameMatch> {
  const match = await syncMatch(id)
  if (!hasFields(match.board)) throw new Error('the reply holds no board')
  return match
}

/** Loads the rows after a version. */
export async function chessSince(id: number, version: number): Promise<MatchUpdate<ChessStep>> {
  const { events, board, deadline_at: deadline, result, version: now } = await matchSince(id, version)
  const { draw_offer: drawOffer, verdict } = parseChessBoard(board)
  const updates = board ? { drawOffer } : {}
  const rows = events.map(parseChessRow).filter((row) => row !== null)
  return {
    steps: rows.map((row) => ({ version: row.version, row, deadline, updates })),
    // The end of a game may have no row of its own.
    version: verdict ? Number.POSITIVE_INFINITY : now,
    deadlineAt: deadline,
    result,
  }
}

/** Called for moves in every match that the app follows, so listeners must check the match id. */
export const onChessMove = (listener: (event: ChessMoveEvent) => void): (() => void) =>
  onRealtimeEvent((_, event) => {
    if (event.name !== 'chess.move') return
    const row = parseChessRow(event.row)
    if (!row) return
    listener({
      matchId: Number(event.match_id),
      row,
      deadline: numberOf(event.deadline_at),
      drawOffer: numberOf(event.draw_offer),
      verdict: readVerdict(event.verdict),
      ...(event.presence ? { presence: event.presence as PresenceBySeat } : {}),
    })
  })

/** Looks for an opponent. Returns null if there is none yet, and the caller must try again. */
export const joinChessQueue = (tc: ChessTimeControl): Promise<GameMatch | null> => joinQueue('chess', { tc })

/** Saves the time control for tables that the user opens. Returns null if that fails. */
export async function saveChessTc(tc: ChessTimeControl): Promise<string | null> {
  const tcIn = (reply: unknown) => textOf(fieldsOf(fieldsOf(reply).data).tc)
  const isValidResponse = (reply: unknown) => tcIn(reply) !== null
  const call = { method: 'PUT', changes: [], json: { tc }, isValidResponse } as const
  const saved = tcIn(await apiRequest('/games/chess/settings', call).catch(() => null))
  if (saved !== null && useChessStore.getState().tc === tc) useChessStore.setState({ isTcSaved: true })
  return saved
}
