import { Flag, Handshake, MessageCircleMore, SmilePlus, X } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import { cn } from '#/ui/kit/cn'
import { ChessActionButton } from '../table/ChessActionButton'
import { type ChessMatchState, isMatchOver, isOpening } from './chessMatchState'

interface GameActionsProps {
  state: ChessMatchState
  seat: number
  facesOpen: boolean
  onAbort: () => void
  onResign: () => void
  onDraw: () => void
  onFaces: () => void
  onChat: () => void
}

/** A player's buttons. After the game they are hidden but keep their space, so that the board doesn't move. */
export function GameActions({ state, seat, facesOpen, onAbort, onResign, onDraw, onFaces, onChat }: GameActionsProps) {
  const t = useT()
  const canAbort = state.moves.length <= seat
  return (
    <div className={cn('chess-actions', isMatchOver(state) && 'invisible')}>
      <ChessActionButton
        icon={canAbort ? <X size={21} /> : <Flag size={21} />}
        tone="danger"
        label={t(canAbort ? 'chess.action.abort' : 'chess.action.resign')}
        onClick={canAbort ? onAbort : onResign}
      />
      <ChessActionButton
        icon={<Handshake size={21} />}
        label={t('chess.action.draw')}
        disabled={isOpening(state) || state.view?.drawOffer === seat}
        onClick={onDraw}
      />
      <ChessActionButton
        icon={<SmilePlus size={21} />}
        tone={facesOpen ? 'brand' : 'plain'}
        label={t('chess.action.faces')}
        onClick={onFaces}
      />
      {!!state.view?.phrases.length && (
        <ChessActionButton icon={<MessageCircleMore size={21} />} label={t('chess.action.chat')} onClick={onChat} />
      )}
    </div>
  )
}
