import { memo, type PointerEvent, type ReactNode, useEffect, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { cn } from '#/ui/kit/cn'
import { DRAG_FROM_PX, useEdgeDrags } from '../../platform/useEdgeDrags'
import type { Board } from '../rules/board'
import { MOVE_CAPTURE, moveFrom, movePromo, moveTo } from '../rules/moveWord'
import { type ColorLetter, colorLetter, pieceLetter } from '../rules/pieces'
import { toIndex64 } from '../rules/squares'
import { AccessibleBoard } from './AccessibleBoard'
import { type BoardArrow, BoardArrows } from './BoardArrows'
import { type BoardPiece, boardPieces, matchPieceIds } from './boardPieces'
import type { PromotionChoice } from './chessTables'
import { PieceIcon, PieceSymbolDefs } from './PieceIcon'
import { type PromotionLabels, PromotionPicker } from './PromotionPicker'
import './chessBoard.css'

/** Returns the centre of a square as fractions of the board's width, from the upper left corner. Squares as in `rules/squares.ts`. */
export type CenterOf = (square: number) => { x: number; y: number }

interface ChessBoardProps {
  board: Board
  /** Must change with every position, because `board` may be the same mutated object. */
  version: string
  /** The colour at the bottom. */
  orientation?: ColorLetter
  /** The colour that the user can move now. */
  interactive?: ColorLetter | null
  /** Called with the move in UCI notation. Without it, the board can only be looked at, and touches on it scroll the page. */
  onMove?: (uci: string) => void
  lastMove?: { from: number; to: number } | null
  /** The square of a mated king. */
  fallen?: number | null
  arrows?: readonly BoardArrow[]
  coordinates?: boolean
  /** Rendered above the board. Touches pass through. */
  overlay?: (centerOf: CenterOf) => ReactNode
  promoLabels?: PromotionLabels
  /** A board with a name also describes its pieces and moves to screen readers. */
  ariaLabel?: string
}

/** Data of one position, read from the board once. Squares are numbered from 0 to 63. */
interface Position {
  version: string
  interactive: ColorLetter | null
  turn: ColorLetter
  pieces: BoardPiece[]
  /** Captured pieces, which fade out. */
  removed: BoardPiece[]
  /** The user's legal moves by source square. */
  moves: ReadonlyMap<number, readonly number[]>
  /** The square of a king in check. */
  checked: number | null
}

function readPosition(board: Board, version: string, interactive: ColorLetter | null, before?: Position): Position {
  const turn = colorLetter(board.turn)
  const moves = new Map<number, number[]>()
  if (interactive === turn) {
    for (const move of board.legal()) {
      const from = toIndex64(moveFrom(move))
      moves.set(from, [...(moves.get(from) ?? []), move])
    }
  }
  if (before?.version === version) return { ...before, interactive, moves }
  const { pieces, removed } = matchPieceIds(before?.pieces ?? [], boardPieces(board))
  const checked = board.inCheck() ? toIndex64(board.kings[board.turn >> 3]!) : null
  return { version, interactive, turn, pieces, removed, moves, checked }
}

const TAKEN_MS = 220
/** On large boards, a press becomes a drag only after this fraction of the board's width. */
const DRAG_FROM = 1 / 40

interface Drag {
  pointer: number
  from: number
  /** Where the press began. */
  x0: number
  y0: number
  moved: boolean
  field: DOMRect
  piece: HTMLElement
}

export const ChessBoard = memo(function ChessBoard({
  board,
  version,
  orientation = 'w',
  interactive = null,
  onMove,
  lastMove,
  fallen,
  arrows,
  coordinates = true,
  overlay,
  promoLabels,
  ariaLabel,
}: ChessBoardProps) {
  const [position, setPosition] = useState(() => readPosition(board, version, interactive))
  const [selected, setSelected] = useState<number | null>(null)
  /** The target square of the move with keyboard focus. */
  const [aimed, setAimed] = useState<number | null>(null)
  const [promotion, setPromotion] = useState<{ from: number; to: number } | null>(null)
  const field = useRef<HTMLDivElement>(null)
  const drag = useRef<Drag | null>(null)
  /** Whether the latest press belongs to the board. Noted before its move, which may end the game. */
  const preventsScroll = useRef(false)

  if (position.version !== version || position.interactive !== interactive) {
    setPosition(readPosition(board, version, interactive, position))
    setSelected(null)
    setPromotion(null)
  }
  const { turn, pieces, removed, moves, checked } = position
  const live = interactive === turn

  useEffect(() => {
    if (removed.length === 0) return
    const timer = setTimeout(() => setPosition((now) => (now.removed === removed ? { ...now, removed: [] } : now)), TAKEN_MS)
    return () => clearTimeout(timer)
  }, [removed])

  useEdgeDrags(live)

  // Prevents scrolling and long presses while the user plays, and the click after a touch, which would hit whatever the touch has opened.
  useEffect(() => {
    const element = field.current!
    const preventScroll = (event: TouchEvent) => preventsScroll.current && event.preventDefault()
    element.addEventListener('touchstart', preventScroll, { passive: false })
    return () => element.removeEventListener('touchstart', preventScroll)
  }, [])

  const cellOf = (sq: number) => (orientation === 'w' ? { column: sq & 7, row: 7 - (sq >> 3) } : { column: 7 - (sq & 7), row: sq >> 3 })
  const centerOf: CenterOf = (square) => {
    const { column, row } = cellOf(toIndex64(square))
    return { x: (column + 0.5) / 8, y: (row + 0.5) / 8 }
  }
  /** Null outside of the board. */
  const squareAt = ({ clientX, clientY }: PointerEvent, { left, top, width, height }: DOMRect): number | null => {
    const column = Math.floor(((clientX - left) / width) * 8)
    const row = Math.floor(((clientY - top) / height) * 8)
    if (column < 0 || column > 7 || row < 0 || row > 7) return null
    return orientation === 'w' ? (7 - row) * 8 + column : row * 8 + 7 - column
  }

  function playMove(move: number): void {
    setSelected(null)
    onMove?.(board.uci(move))
  }

  /** Returns false if there is no legal move to this square. */
  function tryMove(from: number, to: number | null): boolean {
    const choices = moves.get(from)?.filter((move) => toIndex64(moveTo(move)) === to) ?? []
    const [move] = choices
    if (move === undefined || to === null) return false
    if (choices.length > 1 && choices.some(movePromo)) {
      setPromotion({ from, to })
    } else {
      haptic(move & MOVE_CAPTURE ? 'medium' : 'light')
      playMove(move)
    }
    return true
  }

  function promotePawn(kind: PromotionChoice): void {
    const { from, to } = promotion!
    const move = moves.get(from)?.find((legal) => toIndex64(moveTo(legal)) === to && pieceLetter(movePromo(legal)) === kind)
    setPromotion(null)
    if (move === undefined) return
    haptic('medium')
    playMove(move)
  }

  function handlePress(event: PointerEvent<HTMLDivElement>): void {
    preventsScroll.current = onMove !== undefined
    if (!live || drag.current || event.button > 0) return
    const bounds = event.currentTarget.getBoundingClientRect()
    const at = squareAt(event, bounds)
    const ownPiece = pieces.find(({ c, sq }) => sq === at && c === interactive)
    if (!ownPiece) {
      if (selected !== null && !tryMove(selected, at)) setSelected(null)
      return
    }
    const piece = event.currentTarget.querySelector<HTMLElement>(`[data-piece="${ownPiece.id}"]`)!
    drag.current = { pointer: event.pointerId, from: ownPiece.sq, x0: event.clientX, y0: event.clientY, moved: false, field: bounds, piece }
    event.currentTarget.setPointerCapture(event.pointerId)
    if (moves.has(ownPiece.sq) && ownPiece.sq !== selected) {
      haptic('select')
      setSelected(ownPiece.sq)
    }
  }

  function handleDrag({ pointerId, clientX, clientY }: PointerEvent): void {
    const currentDrag = drag.current
    if (currentDrag?.pointer !== pointerId) return
    const { field: bounds, piece } = currentDrag
    if (!currentDrag.moved) {
      if (Math.hypot(clientX - currentDrag.x0, clientY - currentDrag.y0) < Math.max(DRAG_FROM_PX, bounds.width * DRAG_FROM)) return
      currentDrag.moved = true
      piece.dataset.held = ''
    }
    // Shows the piece a quarter of a square above the touch, which would otherwise hide it.
    const { column, row } = cellOf(currentDrag.from)
    const cell = bounds.width / 8
    piece.style.translate = `${clientX - bounds.left - (column + 0.5) * cell}px ${clientY - bounds.top - (row + 0.75) * cell}px`
  }

  function handleRelease(event: PointerEvent): void {
    const currentDrag = drag.current
    if (currentDrag?.pointer !== event.pointerId) return
    drag.current = null
    if (!currentDrag.moved) return
    // The piece slides from the touch to its new square, or back.
    delete currentDrag.piece.dataset.held
    currentDrag.piece.style.translate = ''
    if (event.type === 'pointerup') tryMove(currentDrag.from, squareAt(event, currentDrag.field))
  }

  function previewMove(move: number | null): void {
    setSelected(move && toIndex64(moveFrom(move)))
    setAimed(move && toIndex64(moveTo(move)))
  }

  const targets = selected === null ? [] : [...new Map(moves.get(selected)?.map((move) => [toIndex64(moveTo(move)), move]))]
  const mated = fallen == null ? null : toIndex64(fallen)
  const arrived = lastMove ? toIndex64(lastMove.to) : null
  const last = lastMove ? [toIndex64(lastMove.from), toIndex64(lastMove.to)] : []

  return (
    <div className={cn('chess-board', onMove && 'touch-none')}>
      <PieceSymbolDefs />
      <div
        ref={field}
        role="img"
        aria-label={ariaLabel}
        className="chess-field"
        data-live={live ? interactive : undefined}
        onPointerDown={handlePress}
        onPointerMove={handleDrag}
        onPointerUp={handleRelease}
        onPointerCancel={handleRelease}
      >
        {last.map((sq, end) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: always the start and the end of the move
          <Cell key={end} {...cellOf(sq)} className="chess-last" />
        ))}
        {selected !== null && <Cell {...cellOf(selected)} className="chess-chosen" />}
        {checked !== null && <Cell {...cellOf(checked)} className="chess-check" />}
        {coordinates && <Coordinates orientation={orientation} />}
        {targets.map(([sq, move]) => (
          <Cell
            key={sq}
            {...cellOf(sq)}
            className={`chess-target ${move & MOVE_CAPTURE ? 'takes' : ''} ${sq === aimed ? 'chess-chosen' : ''}`}
          />
        ))}
        {removed.map((piece) => (
          <PieceOnBoard key={`taken-${piece.id}`} {...piece} {...cellOf(piece.sq)} state="taken" />
        ))}
        {/* Sorted by id, because moving an element in the DOM would interrupt its transition. */}
        {pieces
          .toSorted((a, b) => a.id - b.id)
          .map((piece) => (
            <PieceOnBoard
              key={piece.id}
              id={piece.id}
              c={piece.c}
              k={piece.k}
              {...cellOf(piece.sq)}
              state={piece.sq === mated ? 'fallen' : piece.sq === arrived ? 'moved' : undefined}
            />
          ))}
        {arrows && arrows.length > 0 && <BoardArrows arrows={arrows} centerOf={centerOf} />}
        {overlay && <div className="chess-over">{overlay(centerOf)}</div>}
      </div>
      {ariaLabel && (
        <AccessibleBoard
          board={board}
          moves={live ? [...moves.values()].flat() : []}
          lastMove={lastMove}
          hint={arrows?.find(({ tone }) => tone === 'hint')}
          onPlay={playMove}
          onAim={previewMove}
        />
      )}
      {promotion && (
        <PromotionPicker
          color={turn}
          left={cellOf(promotion.to).column * 12.5}
          top={cellOf(promotion.to).row === 0}
          labels={promoLabels}
          onPick={promotePawn}
          onCancel={() => setPromotion(null)}
        />
      )}
    </div>
  )
})

interface CellPlace {
  column: number
  row: number
}

const cellStyle = ({ column, row }: CellPlace) => ({ transform: `translate(${column * 100}%, ${row * 100}%)` })

const Cell = ({ className, ...at }: CellPlace & { className: string }) => <i className={`chess-cell ${className}`} style={cellStyle(at)} />

interface PieceOnBoardProps extends Omit<BoardPiece, 'sq'>, CellPlace {
  state?: 'taken' | 'fallen' | 'moved'
}

const PieceOnBoard = memo(function PieceOnBoard({ id, c, k, column, row, state = undefined }: PieceOnBoardProps) {
  return (
    <div
      className={`chess-cell chess-piece ${state ?? ''}`}
      data-piece={state === 'taken' ? undefined : id}
      data-color={c}
      style={cellStyle({ column, row })}
    >
      <PieceIcon color={c} kind={k} />
    </div>
  )
})

const EDGE = [0, 1, 2, 3, 4, 5, 6, 7]
const Coordinates = memo(function Coordinates({ orientation }: { orientation: ColorLetter }) {
  const [files, ranks] = orientation === 'w' ? ['abcdefgh', '87654321'] : ['hgfedcba', '12345678']
  return EDGE.map((i) => (
    <span key={i} aria-hidden="true">
      {/* The lower left corner is a dark square from both sides. */}
      <b className={`chess-letter ${i % 2 === 0 ? 'on-dark' : ''}`} style={{ right: `${(7 - i) * 12.5 + 1.6}%`, bottom: '1.5%' }}>
        {files![i]}
      </b>
      <b className={`chess-letter ${i % 2 === 1 ? 'on-dark' : ''}`} style={{ left: '1.2%', top: `${i * 12.5 + 1}%` }}>
        {ranks![i]}
      </b>
    </span>
  ))
})
