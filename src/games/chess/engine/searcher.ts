import { Board } from '../rules/board'
import { MOVE_CAPTURE, moveFrom, movePromo, moveTo } from '../rules/moveWord'
import { BISHOP, KNIGHT, PAWN, QUEEN, ROOK } from '../rules/pieces'
import { evaluate } from './evaluate'

/** Score of an immediate mate. It decreases by one for each ply until the mate. */
export const MATE_SCORE = 30000
/** Scores above this stand for a mate. */
export const MATE_BOUND = 29500
const INFINITE_SCORE = 32000

/** At this ply the search only evaluates the position, because its arrays have no more space. */
const LAST_PLY = 94

/** Piece values by type, only for the order in which moves are tried. */
const ORDER_VALUE = new Int32Array([0, 100, 320, 330, 500, 900, 2000])

const EXACT = 1
const LOWER_BOUND = 2
const UPPER_BOUND = 3

const CAPTURE_OR_PROMOTION = MOVE_CAPTURE | (7 << 14)

/** Without any limit, or if all are 0, the search is one ply deep. */
interface SearchLimits {
  /** In plies. */
  depth?: number
  ms?: number
  nodes?: number
}

interface SearchResult {
  /** 0 if there is none. */
  move: number
  score: number
  depth: number
  nodes: number
  /** The expected continuation. */
  pv: number[]
}

interface ScoredMove {
  move: number
  score: number
}

/** Searches for the best move. Scores are in centipawns, from the perspective of the side to move. */
export class Searcher {
  private readonly ttMask: number
  private readonly ttKey: Int32Array
  private readonly ttMove: Int32Array
  private readonly ttScore: Int16Array
  private readonly ttDepth: Int8Array
  private readonly ttFlag: Int8Array

  private readonly moves = Array.from({ length: 100 }, () => new Int32Array(256))
  private readonly scores = Array.from({ length: 100 }, () => new Int32Array(256))
  private readonly killers = new Int32Array(192)
  private readonly history = new Int32Array(2048)

  private nodes = 0
  private stopAt = 0
  private maxNodes = 0
  private stopped = false
  private rootBest = 0
  private b = new Board()

  constructor(bits = 18) {
    const size = 2 ** bits
    this.ttMask = size - 1
    this.ttKey = new Int32Array(size)
    this.ttMove = new Int32Array(size)
    this.ttScore = new Int16Array(size)
    this.ttDepth = new Int8Array(size)
    this.ttFlag = new Int8Array(size)
  }

  clear(): void {
    this.ttKey.fill(0)
    this.ttFlag.fill(0)
    this.history.fill(0)
  }

  /** Searches deeper ply by ply until a limit is reached, a mate is found, or there is only one legal move. */
  search(board: Board, { depth, ms, nodes }: SearchLimits): SearchResult {
    this.beginSearch(board, ms, nodes)
    this.killers.fill(0)
    for (let i = 0; i < 2048; i++) this.history[i]! >>= 2

    const legal = board.legal()
    const result: SearchResult = { move: legal[0] ?? 0, score: 0, depth: 0, nodes: 0, pv: [] }
    const endsByItself = (ms ?? 0) > 0 || (nodes ?? 0) > 0
    const deepest = legal.length === 0 ? 0 : Math.min(depth || (endsByItself ? 64 : 1), 88)
    for (let d = 1; d <= deepest; d++) {
      const score = this.searchRoot(d, result.score)
      if (this.stopped && d > 1) break
      const move = this.rootBest || this.probeMove()
      if (legal.includes(move)) Object.assign(result, { move, score, depth: d, pv: this.pv(d) })
      if (this.stopped || Math.abs(score) > 29800 || (legal.length === 1 && d >= 2)) break
    }
    result.nodes = this.nodes
    return result
  }

  /**
   * From depth 4 on, the search starts with a narrow window around the previous score, and repeats with a full window if the result is
   * outside.
   */
  private searchRoot(depth: number, expected: number): number {
    this.rootBest = 0
    if (depth >= 4) {
      const score = this.negamax(depth, expected - 40, expected + 40, 0, true)
      if (this.stopped || Math.abs(score - expected) < 40) return score
      this.rootBest = 0
    }
    return this.negamax(depth, -INFINITE_SCORE, INFINITE_SCORE, 0, true)
  }

  /** Returns every legal move with its score, the best first. */
  scoreAll(board: Board, depth: number, ms = 0): ScoredMove[] {
    this.beginSearch(board, ms)
    const scored = board.legal().map((move) => {
      board.make(move)
      const score =
        depth <= 1 ? -this.quiesce(-INFINITE_SCORE, INFINITE_SCORE, 1) : -this.negamax(depth - 1, -INFINITE_SCORE, INFINITE_SCORE, 1, true)
      board.unmake()
      return { move, score: this.stopped ? -INFINITE_SCORE : score }
    })
    return scored.sort((a, b) => b.score - a.score)
  }

  private beginSearch(board: Board, ms = 0, nodes = 0): void {
    this.b = board
    this.nodes = 0
    this.stopped = false
    this.stopAt = ms > 0 ? performance.now() + ms : 0
    this.maxNodes = nodes
  }

  private checkTime(): void {
    if ((this.stopAt > 0 && performance.now() >= this.stopAt) || (this.maxNodes > 0 && this.nodes >= this.maxNodes)) this.stopped = true
  }

  /** Returns the score of the position at `depth` plies. Once the search has stopped it returns 0, which callers must ignore. */
  private negamax(depth: number, alpha: number, beta: number, ply: number, nullAllowed: boolean): number {
    const { b } = this
    this.nodes++
    if ((this.nodes & 2047) === 0) this.checkTime()
    if (this.stopped) return 0
    const pvNode = beta - alpha > 1
    if (ply > 0) {
      if (this.isDrawn()) return 0
      alpha = Math.max(alpha, ply - MATE_SCORE)
      beta = Math.min(beta, MATE_SCORE - ply - 1)
      if (alpha >= beta) return alpha
    }

    const check = b.inCheck()
    if (check) depth++
    if (depth <= 0) return this.quiesce(alpha, beta, ply)
    if (ply >= LAST_PLY) return evaluate(b)

    const slot = this.findSlot()
    const tableMove = slot < 0 ? 0 : this.ttMove[slot]!
    if (slot >= 0 && !pvNode && ply > 0 && this.ttDepth[slot]! >= depth) {
      const score = fromNode(this.ttScore[slot]!, ply)
      const flag = this.ttFlag[slot]
      if (flag === EXACT || (flag === LOWER_BOUND && score >= beta) || (flag === UPPER_BOUND && score <= alpha)) return score
    }

    if (!check && !pvNode && nullAllowed && depth >= 3 && this.canTryNullMove() && evaluate(b) >= beta) {
      b.makeNull()
      const score = -this.negamax(depth - 1 - (depth > 6 ? 3 : 2), -beta, -beta + 1, ply + 1, false)
      b.unmakeNull()
      if (this.stopped) return 0
      if (score >= beta) return beta
    }

    const list = this.moves[ply]!
    const order = this.scores[ply]!
    const end = b.gen(list)
    this.orderMoves(list, order, end, ply, tableMove)

    const firstAlpha = alpha
    let best = -INFINITE_SCORE
    let bestMove = 0
    let tried = 0
    for (let i = 0; i < end; i++) {
      pickNext(list, order, i, end)
      const move = list[i]!
      if (!b.make(move)) continue
      tried++
      const quiet = (move & CAPTURE_OR_PROMOTION) === 0
      let score: number
      if (tried === 1) {
        score = -this.negamax(depth - 1, -beta, -alpha, ply + 1, true)
      } else {
        const late = depth >= 3 && tried >= 4 && quiet && !check && !this.isKiller(move, ply) && !b.inCheck()
        const reduction = late ? (tried >= 9 ? 2 : 1) - (pvNode ? 1 : 0) : 0
        score = this.searchNullWindow(depth - 1, reduction, alpha, beta, ply + 1)
      }
      b.unmake()
      if (this.stopped) return 0
      if (score <= best) continue
      best = score
      bestMove = move
      if (ply === 0) this.rootBest = move
      if (score <= alpha) continue
      alpha = score
      if (score < beta) continue
      if (quiet) this.recordCutoff(move, depth, ply)
      break
    }
    if (tried === 0) return check ? ply - MATE_SCORE : 0

    this.store(bestMove, toNode(best, ply), depth, best >= beta ? LOWER_BOUND : best <= firstAlpha ? UPPER_BOUND : EXACT)
    return best
  }

  /** Moves after the first get a null-window search, possibly with reduced depth. A full search follows only if they look better. */
  private searchNullWindow(depth: number, reduction: number, alpha: number, beta: number, ply: number): number {
    let score = -this.negamax(depth - reduction, -alpha - 1, -alpha, ply, true)
    if (score > alpha && reduction > 0) score = -this.negamax(depth, -alpha - 1, -alpha, ply, true)
    if (score > alpha && score < beta) score = -this.negamax(depth, -beta, -alpha, ply, true)
    return score
  }

  /** Searches only captures and promotions, until the position is quiet enough to evaluate. */
  private quiesce(alpha: number, beta: number, ply: number): number {
    const { b } = this
    this.nodes++
    if ((this.nodes & 2047) === 0) this.checkTime()
    if (this.stopped) return 0
    const standing = evaluate(b)
    if (ply >= LAST_PLY || standing >= beta) return standing
    alpha = Math.max(alpha, standing)

    const list = this.moves[ply]!
    const order = this.scores[ply]!
    const end = b.gen(list, 0, true)
    for (let i = 0; i < end; i++) order[i] = this.exchangeScore(list[i]!) + (movePromo(list[i]!) === 0 ? 0 : 5000)

    let best = standing
    for (let i = 0; i < end; i++) {
      pickNext(list, order, i, end)
      const move = list[i]!
      if (movePromo(move) === 0 && standing + this.victimValue(move) + 200 < alpha) continue
      if (!b.make(move)) continue
      const score = -this.quiesce(-beta, -alpha, ply + 1)
      b.unmake()
      if (this.stopped) return 0
      if (score > best) best = score
      if (score > alpha) alpha = score
      if (score >= beta) break
    }
    return best
  }

  private orderMoves(list: Int32Array, order: Int32Array, end: number, ply: number, tableMove: number): void {
    const { sq } = this.b
    const first = this.killers[ply * 2]!
    const second = this.killers[ply * 2 + 1]!
    for (let i = 0; i < end; i++) {
      const move = list[i]!
      if (move === tableMove) order[i] = 1_000_000
      else if ((move & MOVE_CAPTURE) !== 0) order[i] = 100_000 + this.exchangeScore(move)
      else if (movePromo(move) !== 0) order[i] = 90_000
      else if (move === first) order[i] = 80_000
      else if (move === second) order[i] = 79_000
      else order[i] = this.history[sq[moveFrom(move)]! * 128 + moveTo(move)]!
    }
  }

  /** Captures of the most valuable piece come first, and among them those by the least valuable piece. */
  private exchangeScore(move: number): number {
    return 10 * this.victimValue(move) - ORDER_VALUE[this.b.sq[moveFrom(move)]! & 7]! / 10
  }

  /** An empty target square counts as a pawn, because of en passant captures and promotions. */
  private victimValue(move: number): number {
    return ORDER_VALUE[this.b.sq[moveTo(move)]! & 7 || PAWN]!
  }

  private isKiller(move: number, ply: number): boolean {
    return move === this.killers[ply * 2] || move === this.killers[ply * 2 + 1]
  }

  /** Remembers a quiet move that caused a cutoff, because it may also refute sibling lines. */
  private recordCutoff(move: number, depth: number, ply: number): void {
    const { killers } = this
    if (killers[ply * 2] !== move) {
      killers[ply * 2 + 1] = killers[ply * 2]!
      killers[ply * 2] = move
    }
    this.history[this.b.sq[moveFrom(move)]! * 128 + moveTo(move)]! += depth * depth
  }

  private isDrawn(): boolean {
    const { b } = this
    // A checkmate takes precedence over the fifty-move rule.
    if (b.half >= 100 && (!b.inCheck() || b.hasLegal())) return true
    return b.repeatedOnce() || b.insufficient()
  }

  /** The null move is unsafe with fewer than two pieces besides pawns, because of zugzwang. */
  private canTryNullMove(): boolean {
    const { counts, turn } = this.b
    return counts[turn | KNIGHT]! + counts[turn | BISHOP]! + counts[turn | ROOK]! + counts[turn | QUEEN]! > 1
  }

  /** The position's slot in the transposition table; -1 if it isn't there. */
  private findSlot(): number {
    const slot = this.b.hashLo & this.ttMask
    return this.ttFlag[slot] !== 0 && this.ttKey[slot] === this.b.hashHi ? slot : -1
  }

  private store(move: number, score: number, depth: number, flag: number): void {
    const slot = this.b.hashLo & this.ttMask
    this.ttKey[slot] = this.b.hashHi
    this.ttMove[slot] = move
    this.ttScore[slot] = score
    this.ttDepth[slot] = Math.min(127, depth)
    this.ttFlag[slot] = flag
  }

  private probeMove(): number {
    const slot = this.findSlot()
    return slot < 0 ? 0 : this.ttMove[slot]!
  }

  private pv(length: number): number[] {
    const { b } = this
    const line: number[] = []
    while (line.length < length) {
      const move = this.probeMove()
      if (move === 0 || !b.legal().includes(move)) break
      b.make(move)
      line.push(move)
    }
    for (let i = 0; i < line.length; i++) b.unmake()
    return line
  }
}

/** Swaps the highest-ranked move from `i` on into position `i`. Of equal ones, the earlier one wins. */
function pickNext(list: Int32Array, order: Int32Array, i: number, end: number): void {
  let best = i
  for (let k = i + 1; k < end; k++) if (order[k]! > order[best]!) best = k
  if (best === i) return
  const move = list[i]!
  const score = order[i]!
  list[i] = list[best]!
  order[i] = order[best]!
  list[best] = move
  order[best] = score
}

// The table stores the distance to a mate from the position itself, while the search counts from the root.
const toNode = (score: number, ply: number): number => (score > MATE_BOUND ? score + ply : score < -MATE_BOUND ? score - ply : score)
const fromNode = (score: number, ply: number): number => (score > MATE_BOUND ? score - ply : score < -MATE_BOUND ? score + ply : score)
