import type { ReactNode } from 'react'
import { keepInView } from '../../platform/keepInView'
import './chessChrome.css'

interface ChessLayoutProps {
  /** The players' bars, above and below the board. */
  top: ReactNode
  bottom: ReactNode
  board: ReactNode
  /** Content below them, such as moves and buttons. */
  below?: ReactNode
}

/** The parts of a `ChessScreen`, which arranges them around the board. */
export const ChessLayout = ({ top, bottom, board, below }: ChessLayoutProps) => (
  <>
    <div className="chess-upper">{top}</div>
    <div className="chess-place">{board}</div>
    <div ref={keepInView} className="chess-lower">
      {bottom}
    </div>
    <div>{below}</div>
  </>
)
