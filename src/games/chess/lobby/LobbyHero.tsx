/*
 * Sets a word and a fact beside a fixed chess position. The board is built once, when the module
 * loads, and serves as decoration: it is hidden from screen readers and takes no taps.
 */
import { useT } from '#/core/i18n/hooks'
import { Board } from '../rules/board'
import { squareIndex } from '../rules/squares'
import { ChessBoard } from '../table/ChessBoard'

/** The final position of the scholar's mate. */
const MATED = new Board('r1bqkb1r/pppp1Qpp/2n2n2/4p3/2B1P3/8/PPPP1PPP/RNB1K1NR b KQkq - 0 4')
/**
 * The queen's capture that gave mate. Nothing derives it from the position above, so the two must
 * be changed together.
 */
const LAST_MOVE = { from: squareIndex('h5'), to: squareIndex('f7') }

/** The lobby's header: a checkmate on a small board. */
export function LobbyHero() {
  const t = useT()
  return (
    <section className="rounded-sheet shadow-elev-2">
      <div data-theme="dark" className="chess-hero flex items-center gap-4 overflow-hidden rounded-sheet p-4 text-ink">
        <div className="min-w-min flex-1">
          <p className="chess-hero-word">{t('chess.mate.word')}</p>
          <p className="small mt-1.5 text-pretty text-ink-muted">{t('chess.fact')}</p>
        </div>
        <div aria-hidden="true" className="pointer-events-none w-[42%] min-w-0 max-w-44 p-1">
          <ChessBoard board={MATED} version="mate" coordinates={false} lastMove={LAST_MOVE} fallen={squareIndex('e8')} />
        </div>
      </div>
    </section>
  )
}
