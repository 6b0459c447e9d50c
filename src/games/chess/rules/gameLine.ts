import { Board, START_FEN } from './board'
import { type ColorLetter, colorLetter } from './pieces'

/** A game with all its moves. */
export class GameLine {
  readonly start: string
  readonly board: Board
  readonly moves: number[] = []
  readonly sans: string[] = []

  /** Plays the moves up to the first illegal one. */
  constructor(start = START_FEN, ucis: readonly string[] = []) {
    this.start = start
    this.board = new Board(start)
    for (const uci of ucis) if (this.play(uci) === null) break
  }

  get turn(): ColorLetter {
    return colorLetter(this.board.turn)
  }

  /** Plays a move and returns it in algebraic notation, or null if it is illegal. */
  play(uci: string): string | null {
    const { board } = this
    const legal = board.legal()
    const move = board.parseUci(uci, legal)
    if (move === 0) return null
    const san = board.san(move, legal)
    board.make(move)
    this.moves.push(move)
    this.sans.push(san)
    return san
  }

  undo(): boolean {
    if (this.moves.length === 0) return false
    this.board.unmake()
    this.moves.pop()
    this.sans.pop()
    return true
  }

  ucis(): string[] {
    return this.moves.map((move) => this.board.uci(move))
  }
}
