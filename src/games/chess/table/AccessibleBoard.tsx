import { useRef } from 'react'
import { useList, useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import type { Board } from '../rules/board'
import { MOVE_CAPTURE, moveFrom, movePromo, moveTo } from '../rules/moveWord'
import { type ColorLetter, colorLetter, pieceLetter } from '../rules/pieces'
import { fromIndex64, squareName } from '../rules/squares'
import { boardPieces } from './boardPieces'

interface BoardVoiceProps {
  board: Board
  /** The legal moves that the user can make now. */
  moves: readonly number[]
  lastMove?: { from: number; to: number } | null
  hint?: { from: number; to: number }
  onPlay: (move: number) => void
  /** Called with the focused move, so that the board can highlight it, and with null when the focus leaves. */
  onAim: (move: number | null) => void
}

const KINDS = ['k', 'q', 'r', 'b', 'n', 'p'] as const

/**
 * The accessible version of the board, which itself is an image without keyboard support. Describes the pieces, offers the moves as
 * visually hidden buttons, and announces the last move.
 */
export function AccessibleBoard({ board, moves, lastMove, hint, onPlay, onAim }: BoardVoiceProps) {
  const t = useT()
  const list = useList()
  const group = useRef<HTMLFieldSetElement>(null)
  const pieceOn = (square: number) => t(`chess.piece.${board.pieceAt(square)?.k ?? 'p'}`)

  function nameOf(move: number): string {
    const [from, to] = [moveFrom(move), moveTo(move)]
    const squares = { piece: pieceOn(from), from: squareName(from), to: squareName(to) }
    const name = t(move & MOVE_CAPTURE ? 'chess.said.takes' : 'chess.said.move', squares)
    const becomes = movePromo(move)
    return becomes ? t('chess.said.becomes', { move: name, piece: t(`chess.piece.${pieceLetter(becomes)}`) }) : name
  }
  const pieces = boardPieces(board)
  function describeSide(color: ColorLetter): string {
    const stands = KINDS.flatMap((kind) => {
      const squares = pieces.filter(({ c, k }) => c === color && k === kind).map(({ sq }) => squareName(fromIndex64(sq)))
      return squares.length > 0 ? [`${t(`chess.piece.${kind}`)} ${squares.join(' ')}`] : []
    })
    return t('chess.said.side', { c: t(`chess.colour.${color}`), pieces: list(stands) })
  }
  const describeMove = (piece: string, { from, to }: { from: number; to: number }) =>
    t('chess.said.move', { piece, from: squareName(from), to: squareName(to) })
  const last = lastMove && {
    c: t(`chess.colour.${colorLetter(board.turn) === 'w' ? 'b' : 'w'}`),
    move: describeMove(pieceOn(lastMove.to), lastMove),
  }
  return (
    <>
      <p role="status" className="sr-only">
        {last && `${t('chess.said.last', last)}${board.inCheck() ? ` ${t('chess.kish')}` : ''}`}
      </p>
      <p role="status" className="sr-only">
        {hint && t('chess.said.hint', { move: describeMove(pieceOn(hint.from), hint) })}
      </p>
      {/* Stays mounted during the opponent's turn, to keep the focus for the next move. */}
      <fieldset ref={group} tabIndex={-1} aria-label={t('chess.said.moves')} className="sr-only">
        <p>{describeSide('w')}</p>
        <p>{describeSide('b')}</p>
        {moves.map((move) => (
          <PlainButton
            key={move}
            onFocus={() => onAim(move)}
            onBlur={() => onAim(null)}
            onClick={() => {
              group.current!.focus({ preventScroll: true })
              onPlay(move)
            }}
          >
            {nameOf(move)}
          </PlainButton>
        ))}
      </fieldset>
    </>
  )
}
