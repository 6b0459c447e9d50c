import { useEffect, useState } from 'react'
import { useT } from '#/core/i18n/hooks'
import type { Board } from '../rules/board'
import type { GameLine } from '../rules/gameLine'
import { moveFrom, moveTo } from '../rules/moveWord'
import type { ColorLetter } from '../rules/pieces'
import { CheckBubble } from '../table/CheckBubble'
import { type CenterOf, ChessBoard } from '../table/ChessBoard'
import { useChessStore } from '../table/chessSettingsStore'
import { playChessSound } from '../table/chessSound'
import { PieceIcon } from '../table/PieceIcon'
import { usePromotionLabels } from '../table/usePromotionLabels'
import { type ChessMatchState, canMove, isMatchOver, mySeatIn } from './chessMatchState'
import type { FollowedChessMatch } from './followChessMatch'
import './online.css'

const INTRO_MS = 1800

interface OnlineBoardProps {
  match: FollowedChessMatch
  state: ChessMatchState
  /** The whole game, including the user's unconfirmed move. */
  line: GameLine
  /** The visible position, which is the one after `plies` plies. */
  board: Board
  plies: number
  color: ColorLetter
}

export function OnlineBoard({ match, state, line, board, plies, color }: OnlineBoardProps) {
  const t = useT()
  const promoLabels = usePromotionLabels()
  const coordinates = useChessStore((chess) => chess.coordinates)
  const { reviewPly, pending, view, fresh } = state
  const move = line.moves[plies - 1]
  const isMated = reviewPly === null && view?.verdict?.reason === 'checkmate'
  const king = board.kings[board.turn >> 3]!

  const checkBubble = (centerOf: CenterOf) => (board.inCheck() && !isMated ? <CheckBubble {...centerOf(king)} ply={plies} /> : null)
  return (
    <div className="relative">
      <ChessBoard
        board={board}
        version={`${line.moves.length}.${reviewPly ?? 'live'}.${pending ?? ''}`}
        orientation={color}
        interactive={canMove(state) && reviewPly === null ? color : null}
        onMove={mySeatIn(state) === null || isMatchOver(state) ? undefined : match.playOwnMove}
        lastMove={move === undefined ? null : { from: moveFrom(move), to: moveTo(move) }}
        fallen={isMated ? king : null}
        coordinates={coordinates}
        overlay={checkBubble}
        promoLabels={promoLabels}
        ariaLabel={t('game.chess')}
      />
      {fresh && mySeatIn(state) !== null && <ColorIntro color={color} />}
    </div>
  )
}

function ColorIntro({ color }: { color: ColorLetter }) {
  const t = useT()
  const [shown, setShown] = useState(true)
  useEffect(() => {
    playChessSound('start')
    const timer = setTimeout(() => setShown(false), INTRO_MS)
    return () => clearTimeout(timer)
  }, [])
  return (
    shown && (
      <div role="status" className="chess-colour-intro passes">
        <PieceIcon color={color} kind="k" />
        <b className="h1">{t('chess.colourIs', { c: t(`chess.colour.${color}`) })}</b>
      </div>
    )
  )
}
