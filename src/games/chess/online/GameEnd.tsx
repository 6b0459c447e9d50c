import { useEffect, useEffectEvent, useState } from 'react'
import { isMe } from '#/people/ownIdentity'
import { ChessResultSheet } from '../table/ChessResultSheet'
import { playChessSound } from '../table/chessSound'
import { MateOverlay } from '../table/MateOverlay'
import { type ChessMatchState, isMatchOver, mySeatIn, outcomeOf } from './chessMatchState'

const MATE_AFTER_MS = 350
const RESULT_AFTER_MS = 600

interface GameEndProps {
  state: ChessMatchState
  onReview: () => void
  onAgain?: () => void
  onExit: () => void
}

/** What comes when a game is over: the mate, if it was one, and then the result. */
export function GameEnd({ state, onReview, onAgain, onExit }: GameEndProps) {
  const [shown, setShown] = useState<'mate' | 'result' | null>(null)
  const view = state.view!
  const { verdict, result } = view
  const seat = mySeatIn(state)
  const plays = seat !== null
  const outcome = outcomeOf(view, seat)
  const isMate = verdict?.reason === 'checkmate'
  const plies = state.moves.length

  const announce = useEffectEvent(() => {
    // The mate brings its own.
    if (!isMate) playChessSound(outcome === 'lose' ? 'lose' : outcome === 'draw' || outcome === 'void' ? 'draw' : 'win')
    return setTimeout(() => setShown(isMate ? 'mate' : 'result'), isMate ? MATE_AFTER_MS : RESULT_AFTER_MS)
  })
  const ended = isMatchOver(state) && (verdict !== null || result !== null)
  useEffect(() => {
    if (!ended) return
    const timer = announce()
    return () => clearTimeout(timer)
  }, [ended])

  const earned = plays ? result?.players.find(({ user_id }) => isMe(user_id)) : undefined
  const winner = verdict?.result === '1-0' ? 'white' : 'black'
  return (
    <>
      {shown === 'mate' && (
        <MateOverlay
          who={plays ? (outcome === 'win' ? 'you' : 'them') : winner}
          moves={Math.ceil(plies / 2)}
          onContinue={() => setShown('result')}
        />
      )}
      <ChessResultSheet
        open={shown === 'result'}
        outcome={outcome}
        reason={verdict?.reason}
        plies={plies}
        coins={earned?.coins}
        xp={earned?.xp}
        capped={plays && !view.coinsNow && outcome === 'win'}
        onReview={onReview}
        onAgain={
          onAgain &&
          (() => {
            setShown(null)
            onAgain()
          })
        }
        onExit={() => {
          setShown(null)
          onExit()
        }}
      />
    </>
  )
}
