import { Handshake } from 'lucide-react'
import { useNum, useT } from '#/core/i18n/hooks'
import { SECOND } from '#/lib/time'
import { Button } from '#/ui/kit/buttons/Button'
import { type ChessMatchState, canMove, colorOf, isMatchOver, isOpening, mySeatIn, seatToMove } from './chessMatchState'
import type { FollowedChessMatch } from './followChessMatch'
import { useTimeLeft } from './useTimeLeft'
import './online.css'

/** A line about the game's state and latest events. */
export function GameNotice({ match, state }: { match: FollowedChessMatch; state: ChessMatchState }) {
  const t = useT()
  const { notice, view } = state
  const seat = mySeatIn(state)
  const offer = isMatchOver(state) ? null : (view?.drawOffer ?? null)
  if (offer !== null && seat !== null && offer !== seat)
    return (
      <>
        <p className="chess-notice" />
        {/* It covers the reactions. */}
        <div role="alert" data-pays="draw" className="chess-offer">
          <Handshake size={22} className="shrink-0 text-brand" aria-hidden="true" />
          <b className="small min-w-0 flex-1 text-balance">
            <span className="chess-offer-long">{t('chess.draw.incoming')}</span>
            <span className="chess-offer-short" aria-hidden="true">
              {t('chess.action.draw')}
            </span>
          </b>
          <span className="flex gap-2">
            <Button variant="primary" className="px-4" onClick={() => void match.answerDraw(true)}>
              {t('chess.draw.accept')}
            </Button>
            <Button className="px-4" onClick={() => void match.answerDraw(false)}>
              {t('chess.draw.decline')}
            </Button>
          </span>
        </div>
      </>
    )
  return (
    <p role="status" className="chess-notice small">
      {notice ? (
        t(notice)
      ) : offer !== null && offer === seat ? (
        // The opponent may answer only after the user's move.
        t(canMove(state) ? 'chess.draw.offeredFirst' : 'chess.draw.offered')
      ) : (
        <FirstMove state={state} />
      )}
    </p>
  )
}

/** Shown until both sides have moved: whose turn it is, and the time left for it. */
function FirstMove({ state }: { state: ChessMatchState }) {
  const t = useT()
  const num = useNum()
  const { view } = state
  const waits = view !== null && !isMatchOver(state) && isOpening(state) && view.tc !== 'daily'
  const [mySeat, next] = [mySeatIn(state), seatToMove(state)]
  const isMine = mySeat === next
  const left = useTimeLeft(waits && isMine ? view.deadline : null)
  if (!waits) return null
  if (mySeat === null) return t('chess.first.side', { c: t(`chess.colour.${colorOf(next)}`) })
  if (!isMine) return t('chess.first.them')
  const firstMoveText = (step: number) => t('chess.first.you', { n: num(Math.ceil(left / SECOND / step) * step) })
  return (
    <>
      <span aria-hidden="true">{firstMoveText(1)}</span>
      {/* If screen readers announced every second, the moves couldn't be heard. */}
      <span className="sr-only">{firstMoveText(10)}</span>
    </>
  )
}
