import { useEffect, useEffectEvent, useState } from 'react'
import { isMe } from '#/account/ownIdentity'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { lobbyPath, seekPath } from '../../platform/gamePaths'
import { playedWith } from '../../platform/lobby/rematch'
import { useRematch } from '../../platform/lobby/useRematch'
import { ChessResultSheet } from '../table/ChessResultSheet'
import { useChessStore } from '../table/chessSettingsStore'
import { playChessSound } from '../table/chessSound'
import { MateOverlay } from '../table/MateOverlay'
import { saveChessTc } from './chessApi'
import { type ChessMatchState, mySeatIn, outcomeOf } from './chessMatchState'

const MATE_AFTER_MS = 350
const RESULT_AFTER_MS = 600

interface GameEndProps {
  id: number | null
  state: ChessMatchState
  onReview: () => void
  onExit: () => void
}

/** Shown when a game is over: first the checkmate, if there was one, then the result. */
export function GameEnd({ id, state, onReview, onExit }: GameEndProps) {
  const [shown, setShown] = useState<'mate' | 'result' | null>(null)
  const navigate = useNavigate()
  const view = state.view!
  const { verdict, result } = view
  const seat = mySeatIn(state)
  const plays = seat !== null
  const outcome = outcomeOf(view, seat)
  const isMate = verdict?.reason === 'checkmate'
  const plies = state.moves.length

  const announceOutcome = useEffectEvent(() => {
    // The checkmate overlay plays its own sound.
    if (!isMate) playChessSound(outcome === 'lose' ? 'lose' : ['draw', 'void', 'over'].includes(outcome) ? 'draw' : 'win')
    return setTimeout(() => setShown(isMate ? 'mate' : 'result'), isMate ? MATE_AFTER_MS : RESULT_AFTER_MS)
  })
  const ended = verdict !== null || result !== null
  useEffect(() => {
    if (!ended) return
    const timer = announceOutcome()
    return () => clearTimeout(timer)
  }, [ended])

  const { tc, players, isArranged } = view
  const keepTimeControl = () => useChessStore.getState().setTc(tc)
  const rematch = useRematch({
    game: 'chess',
    match: id,
    others: plays && (outcome !== 'void' || isArranged) ? playedWith(players) : [],
    saveMatchKind: () => {
      keepTimeControl()
      return saveChessTc(tc)
    },
    isDaily: tc === 'daily',
    findOpponent: () => {
      keepTimeControl()
      navigate(tc === 'daily' ? lobbyPath('chess') : seekPath('chess'), { replace: true })
    },
  })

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
        capped={plays && !view.coinsNow && outcome === 'win' && !earned?.coins}
        onReview={onReview}
        rematch={plays ? rematch : undefined}
        onExit={() => {
          setShown(null)
          onExit()
        }}
      />
    </>
  )
}
