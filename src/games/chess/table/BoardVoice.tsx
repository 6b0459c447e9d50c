import { useRef } from 'react'
import { useList, useT } from '#/ui/i18n/hooks'
import type { Board } from '../rules/board'
import { MOVE_CAPTURE, moveFrom, movePromo, moveTo } from '../rules/moveWord'
import { type ColourLetter, colourLetter, pieceLetter } from '../rules/pieces'
import { fromIndex64, squareName } from '../rules/squares'
import { boardPieces } from './boardPieces'

interface BoardVoiceProps {
  board: Board
  /** Those that the person may make now. */
  moves: readonly number[]
  lastMove?: { from: number; to: number } | null
  onPlay: (move: number) => void
  /** A move is considered, so that the board can show it; null: none any more. */
  onAim: (move: number | null) => void
}

const KINDS = ['k', 'q', 'r', 'b', 'n', 'p'] as const

/** The board is one picture, on which no key plays. Here its pieces are told, its moves are buttons that nobody sees, and the last one is spoken. */
export function BoardVoice({ board, moves, lastMove, onPlay, onAim }: BoardVoiceProps) {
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
  function standsOf(colour: ColourLetter): string {
    const stands = KINDS.flatMap((kind) => {
      const squares = pieces.filter(({ c, k }) => c === colour && k === kind).map(({ sq }) => squareName(fromIndex64(sq)))
      return squares.length > 0 ? [`${t(`chess.piece.${kind}`)} ${squares.join(' ')}`] : []
    })
    return t('chess.said.side', { c: t(`chess.colour.${colour}`), pieces: list(stands) })
  }
  const last = lastMove && {
    c: t(`chess.colour.${colourLetter(board.turn) === 'w' ? 'b' : 'w'}`),
    move: t('chess.said.move', { piece: pieceOn(lastMove.to), from: squareName(lastMove.from), to: squareName(lastMove.to) }),
  }
  return (
    <>
      <p role="status" className="sr-only">
        {last && `${t('chess.said.last', last)}${board.inCheck() ? ` ${t('chess.kish')}` : ''}`}
      </p>
      {/* It stays while the other one thinks, and holds the focus for the next move. */}
      <fieldset ref={group} tabIndex={-1} aria-label={t('chess.said.moves')} className="sr-only">
        <p>{standsOf('w')}</p>
        <p>{standsOf('b')}</p>
        {moves.map((move) => (
          <button
            key={move}
            type="button"
            onFocus={() => onAim(move)}
            onBlur={() => onAim(null)}
            onClick={() => {
              group.current!.focus({ preventScroll: true })
              onPlay(move)
            }}
          >
            {nameOf(move)}
          </button>
        ))}
      </fieldset>
    </>
  )
}
