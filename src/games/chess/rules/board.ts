import { attacksFrom, isAttacked, isDiscoveredAttack } from './attacks'
import { parseFen, writeFen, writePlacement } from './fen'
import { generateCastles, generateMoves } from './generateMoves'
import { MOVE_CAPTURE, MOVE_CASTLE, MOVE_DOUBLE_PUSH, MOVE_EN_PASSANT, moveFrom, movePromo, moveTo } from './moveWord'
import { moveSan, moveUci, parseMove } from './notation'
import { EG_TABLE, MG_TABLE } from './pieceSquares'
import { BLACK, type ColorLetter, colorLetter, KING, PAWN, type PieceLetter, pieceLetter, ROOK, WHITE } from './pieces'
import {
  ZOBRIST_CASTLE_HI,
  ZOBRIST_CASTLE_LO,
  ZOBRIST_EP_HI,
  ZOBRIST_EP_LO,
  ZOBRIST_PIECE_HI,
  ZOBRIST_PIECE_LO,
  ZOBRIST_SIDE_HI,
  ZOBRIST_SIDE_LO,
} from './positionKeys'
import { fileOf, OFF_BOARD } from './squares'
import { canMate, insufficientMaterial, judgePosition, type Verdict } from './verdict'

export const START_FEN = 'rnbqkbnr/pppppppp/8/8/8/8/PPPPPPPP/RNBQKBNR w KQkq - 0 1'

/** The castling rights that remain after a move from or to a square. */
const CASTLE_MASK = new Uint8Array(128).fill(15)
CASTLE_MASK.set([13, 15, 15, 15, 12, 15, 15, 14], 0)
CASTLE_MASK.set([7, 15, 15, 15, 3, 15, 15, 11], 112)

const CHECK_UNKNOWN = 0
const CHECK_NO = 1
const CHECK_YES = 2

/** Initial length of the history arrays, which double when a game gets longer. */
const FIRST_ROWS = 256

/**
 * A position with its history. Everything that a move changes besides the squares is stored in one row per ply, and the last row is the
 * current state. Undoing a move goes back one row, and the repetition rule searches the earlier ones. Why not chess.js: it is ten times
 * slower, so the computer would play much worse.
 */
export class Board {
  /** The piece code on each square. */
  readonly sq = new Int8Array(128)
  /** The same data with four squares per word, the first in the lowest byte, because all phones are little-endian. */
  readonly cellWords = new Int32Array(this.sq.buffer)
  /** Number of pieces by code. */
  readonly counts = new Uint8Array(16)
  /** The squares of White's and Black's king. */
  readonly kings = new Uint8Array([4, 116])
  turn = WHITE
  full = 1
  /** Moves made since the position was loaded. */
  ply = 0

  private uCastle = new Uint8Array(FIRST_ROWS)
  private uEp = new Int16Array(FIRST_ROWS)
  private uHalf = new Uint16Array(FIRST_ROWS)
  private uCheck = new Uint8Array(FIRST_ROWS)
  private histLo = new Int32Array(FIRST_ROWS)
  private histHi = new Int32Array(FIRST_ROWS)
  private histMg = new Int32Array(FIRST_ROWS)
  private histEg = new Int32Array(FIRST_ROWS)
  /** The move played from this row (0 for a null move), and the captured piece. */
  private uMove = new Int32Array(FIRST_ROWS)
  private uCap = new Uint8Array(FIRST_ROWS)

  /** @throws 'bad fen' */
  constructor(fen = START_FEN) {
    this.load(fen)
  }

  /** White may castle kingside (1) and queenside (2), Black likewise (4 and 8). */
  get castle(): number {
    return this.uCastle[this.ply]!
  }

  /** The target square of a possible en passant capture, else -1. */
  get ep(): number {
    return this.uEp[this.ply]!
  }

  /** Plies since the last pawn move or capture. */
  get half(): number {
    return this.uHalf[this.ply]!
  }

  get hashLo(): number {
    return this.histLo[this.ply]!
  }

  get hashHi(): number {
    return this.histHi[this.ply]!
  }

  /** Middlegame value of all pieces on their squares, White minus Black. */
  get mg(): number {
    return this.histMg[this.ply]!
  }

  /** The same for the endgame. */
  get eg(): number {
    return this.histEg[this.ply]!
  }

  get plies(): number {
    return this.ply
  }

  /** @throws 'bad fen', without changing the board. */
  load(fen: string): this {
    const read = parseFen(fen)
    this.sq.set(read.sq)
    this.turn = read.turn
    this.full = read.full
    this.ply = 0
    this.uCastle[0] = read.castle
    this.uEp[0] = read.ep >= 0 && this.epCapturable(read.ep) ? read.ep : -1
    this.uHalf[0] = read.half
    this.uCheck[0] = CHECK_UNKNOWN
    this.rehash()
    return this
  }

  fen(): string {
    return writeFen(this)
  }

  placement(): string {
    return writePlacement(this)
  }

  clone(): Board {
    return new Board(this.fen())
  }

  /** Recalculates the position key and everything else that depends on the pieces. */
  rehash(): void {
    const { ply, castle, ep, turn } = this
    this.histLo[ply] = ZOBRIST_CASTLE_LO[castle]! ^ (turn === BLACK ? ZOBRIST_SIDE_LO : 0)
    this.histHi[ply] = ZOBRIST_CASTLE_HI[castle]! ^ (turn === BLACK ? ZOBRIST_SIDE_HI : 0)
    this.histMg[ply] = 0
    this.histEg[ply] = 0
    if (ep >= 0) this.toggleEp(ep)
    this.counts.fill(0)
    for (let square = 0; square < 120; square++) {
      const piece = this.sq[square]!
      if (piece === 0) continue
      this.placePiece(piece, square)
      if ((piece & 7) === KING) this.kings[piece >> 3] = square
    }
  }

  /** Whether a pawn of the side to move could capture the pawn that has just passed this square. */
  epCapturable(target: number): boolean {
    const { turn } = this
    const pushed = turn === WHITE ? target - 16 : target + 16
    return (
      this.hasPiece(pushed, (turn ^ BLACK) | PAWN) && (this.hasPiece(pushed - 1, turn | PAWN) || this.hasPiece(pushed + 1, turn | PAWN))
    )
  }

  private hasPiece(square: number, piece: number): boolean {
    return (square & OFF_BOARD) === 0 && this.sq[square] === piece
  }

  attacked(square: number, color: number): boolean {
    return isAttacked(this.sq, square, color)
  }

  inCheck(color = this.turn): boolean {
    const king = this.kings[color >> 3]!
    if (color !== this.turn) return this.attacked(king, color ^ BLACK)
    const known = this.uCheck[this.ply]!
    if (known !== CHECK_UNKNOWN) return known === CHECK_YES
    // In a loaded position, the check may not come from the last move.
    const check = this.ply > 1 ? this.checkedByLastMove(king) : this.attacked(king, color ^ BLACK)
    this.uCheck[this.ply] = check ? CHECK_YES : CHECK_NO
    return check
  }

  private checkedByLastMove(king: number): boolean {
    const enemy = this.turn ^ BLACK
    const move = this.lastMove()
    if (move === 0 || (move & (MOVE_CASTLE | MOVE_EN_PASSANT)) !== 0) return this.attacked(king, enemy)
    return attacksFrom(this.sq, moveTo(move), king) || isDiscoveredAttack(this.sq, king, moveFrom(move), enemy)
  }

  /**
   * Writes the pseudo-legal moves into the list from `start` on, and returns the index after the last. `make` rejects moves that leave the
   * king in check.
   */
  gen(list: Int32Array, start = 0, capturesOnly = false): number {
    return generateMoves(this, list, start, capturesOnly)
  }

  genCastles(list: Int32Array, next: number, king: number): number {
    return generateCastles(this, list, next, king)
  }

  /** Returns false, without changing anything, if the move would leave the own king in check. */
  make(move: number): boolean {
    const { sq, turn } = this
    const wasInCheck = this.inCheck()
    const from = moveFrom(move)
    const to = moveTo(move)
    const promo = movePromo(move)
    const mover = sq[from]!
    const type = mover & 7

    this.addRow(move)
    const { ply } = this
    this.removePiece(mover, from)
    if ((move & MOVE_CAPTURE) !== 0) {
      const cell = takenSquare(move, turn)
      const taken = sq[cell]!
      this.removePiece(taken, cell)
      this.uCap[ply - 1] = taken
      this.uHalf[ply] = 0
    }
    this.placePiece(promo === 0 ? mover : turn | promo, to)
    if (type === PAWN) this.uHalf[ply] = 0
    if (type === KING) this.kings[turn >> 3] = to
    if ((move & MOVE_CASTLE) !== 0) {
      this.removePiece(turn | ROOK, rookCorner(from, to))
      this.placePiece(turn | ROOK, (from + to) >> 1)
    }
    this.dropRights(CASTLE_MASK[from]! & CASTLE_MASK[to]!)
    if (turn === BLACK) this.full++
    const passed = (from + to) >> 1
    if ((move & MOVE_DOUBLE_PUSH) !== 0 && this.epCapturable(passed)) {
      this.uEp[ply] = passed
      this.toggleEp(passed)
    }

    // If the king wasn't in check before, only the piece that has moved can have exposed it.
    const king = this.kings[turn >> 3]!
    const thorough = wasInCheck || type === KING || (move & MOVE_EN_PASSANT) !== 0
    const exposed = thorough ? this.attacked(king, this.turn) : isDiscoveredAttack(sq, king, from, this.turn)
    if (exposed) this.unmake()
    return !exposed
  }

  /** Undoes the last `make`. */
  unmake(): void {
    const { sq, counts } = this
    const turn = this.turn ^ BLACK
    const move = this.lastMove()
    const from = moveFrom(move)
    const to = moveTo(move)
    const placed = sq[to]!
    const mover = movePromo(move) === 0 ? placed : turn | PAWN
    counts[placed]!--
    counts[mover]!++
    sq[to] = 0
    sq[from] = mover
    if ((move & MOVE_CAPTURE) !== 0) {
      const taken = this.uCap[this.ply - 1]!
      counts[taken]!++
      sq[takenSquare(move, turn)] = taken
    } else if ((move & MOVE_CASTLE) !== 0) {
      sq[(from + to) >> 1] = 0
      sq[rookCorner(from, to)] = turn | ROOK
    }
    if ((mover & 7) === KING) this.kings[turn >> 3] = from
    if (turn === BLACK) this.full--
    this.turn = turn
    this.ply--
  }

  /** Makes a null move. */
  makeNull(): void {
    this.addRow(0)
  }

  unmakeNull(): void {
    this.turn ^= BLACK
    this.ply--
  }

  /** Gives the turn to the other side, with a copy of the last row except for the en passant square. */
  private addRow(move: number): void {
    const { ply } = this
    const next = ply + 1
    if (next === this.uMove.length) this.addRoom()
    this.uMove[ply] = move
    this.uCap[ply] = 0
    this.uCastle[next] = this.uCastle[ply]!
    this.uEp[next] = -1
    this.uHalf[next] = this.uHalf[ply]! + 1
    this.uCheck[next] = CHECK_UNKNOWN
    this.histLo[next] = this.histLo[ply]! ^ ZOBRIST_SIDE_LO
    this.histHi[next] = this.histHi[ply]! ^ ZOBRIST_SIDE_HI
    this.histMg[next] = this.histMg[ply]!
    this.histEg[next] = this.histEg[ply]!
    this.turn ^= BLACK
    this.ply = next
    const ep = this.uEp[ply]!
    if (ep >= 0) this.toggleEp(ep)
  }

  private addRoom(): void {
    const doubleCapacity = <Column extends Uint8Array | Int16Array | Uint16Array | Int32Array>(column: Column): Column => {
      const longer = new (column.constructor as new (length: number) => Column)(column.length * 2)
      longer.set(column)
      return longer
    }
    this.uCastle = doubleCapacity(this.uCastle)
    this.uEp = doubleCapacity(this.uEp)
    this.uHalf = doubleCapacity(this.uHalf)
    this.uCheck = doubleCapacity(this.uCheck)
    this.histLo = doubleCapacity(this.histLo)
    this.histHi = doubleCapacity(this.histHi)
    this.histMg = doubleCapacity(this.histMg)
    this.histEg = doubleCapacity(this.histEg)
    this.uMove = doubleCapacity(this.uMove)
    this.uCap = doubleCapacity(this.uCap)
  }

  private placePiece(piece: number, square: number): void {
    const { ply } = this
    const at = piece * 128 + square
    this.sq[square] = piece
    this.counts[piece]!++
    this.histLo[ply]! ^= ZOBRIST_PIECE_LO[at]!
    this.histHi[ply]! ^= ZOBRIST_PIECE_HI[at]!
    this.histMg[ply]! += MG_TABLE[at]!
    this.histEg[ply]! += EG_TABLE[at]!
  }

  private removePiece(piece: number, square: number): void {
    const { ply } = this
    const at = piece * 128 + square
    this.sq[square] = 0
    this.counts[piece]!--
    this.histLo[ply]! ^= ZOBRIST_PIECE_LO[at]!
    this.histHi[ply]! ^= ZOBRIST_PIECE_HI[at]!
    this.histMg[ply]! -= MG_TABLE[at]!
    this.histEg[ply]! -= EG_TABLE[at]!
  }

  private dropRights(kept: number): void {
    const { ply } = this
    const before = this.uCastle[ply]!
    const after = before & kept
    if (after === before) return
    this.uCastle[ply] = after
    this.histLo[ply]! ^= ZOBRIST_CASTLE_LO[before]! ^ ZOBRIST_CASTLE_LO[after]!
    this.histHi[ply]! ^= ZOBRIST_CASTLE_HI[before]! ^ ZOBRIST_CASTLE_HI[after]!
  }

  private toggleEp(square: number): void {
    this.histLo[this.ply]! ^= ZOBRIST_EP_LO[fileOf(square)]!
    this.histHi[this.ply]! ^= ZOBRIST_EP_HI[fileOf(square)]!
  }

  /** 0 if there is none. */
  lastMove(): number {
    return this.ply === 0 ? 0 : this.uMove[this.ply - 1]!
  }

  /** How often the position has occurred, including now. */
  repetitions(): number {
    let times = 1
    for (let ply = this.findRepetition(this.ply); ply >= 0; ply = this.findRepetition(ply)) times++
    return times
  }

  repeatedOnce(): boolean {
    return this.findRepetition(this.ply) >= 0
  }

  /**
   * The last ply before the given one with the current position; -1 if there is none. Doesn't search beyond the last pawn move or capture.
   */
  private findRepetition(ply: number): number {
    const { histLo, histHi, hashLo, hashHi } = this
    const first = Math.max(0, this.ply - this.half)
    for (let at = ply - 2; at >= first; at -= 2) if (histLo[at] === hashLo && histHi[at] === hashHi) return at
    return -1
  }

  /** The legal moves, in generation order. */
  legal(): number[] {
    const end = this.gen(scratch)
    const moves: number[] = []
    for (let i = 0; i < end; i++) if (this.isLegal(scratch[i]!)) moves.push(scratch[i]!)
    return moves
  }

  hasLegal(): boolean {
    const end = this.gen(scratch)
    for (let i = 0; i < end; i++) if (this.isLegal(scratch[i]!)) return true
    return false
  }

  private isLegal(move: number): boolean {
    const legal = this.make(move)
    if (legal) this.unmake()
    return legal
  }

  /** Whether neither side has enough material to mate. */
  insufficient(): boolean {
    return insufficientMaterial(this)
  }

  canMate(color: number): boolean {
    return canMate(this, color)
  }

  verdict(): Verdict {
    return judgePosition(this)
  }

  uci(move: number): string {
    return moveUci(move)
  }

  /** Parses a move in UCI notation. Returns 0 if it isn't legal. */
  parseUci(text: string, legal: readonly number[] = this.legal()): number {
    return parseMove(text, legal)
  }

  san(move: number, legal: readonly number[] = this.legal()): string {
    return moveSan(this, move, legal)
  }

  pieceAt(square: number): { c: ColorLetter; k: PieceLetter } | null {
    const piece = this.sq[square]!
    return piece === 0 ? null : { c: colorLetter(piece & BLACK), k: pieceLetter(piece & 7) }
  }
}

/** Reused buffer for the moves of one position. */
const scratch = new Int32Array(256)

const rookCorner = (from: number, to: number): number => (to > from ? to + 1 : to - 2)

/** A pawn captured en passant is behind the target square. */
function takenSquare(move: number, turn: number): number {
  const to = moveTo(move)
  if ((move & MOVE_EN_PASSANT) === 0) return to
  return turn === WHITE ? to - 16 : to + 16
}
