import { Eye, Flag, Undo2 } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { useSearchParams } from 'react-router'
import { useStore } from 'zustand'
import { useLocale, useNum, useT } from '#/core/i18n/hooks'
import type { Person } from '#/people/person'
import { Button } from '#/ui/kit/buttons/Button'
import { useBackClose } from '#/ui/navigation/backStack'
import { leaveTo } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { LeaveSheet } from '../../platform/end/LeaveSheet'
import { MatchLoading } from '../../platform/match/MatchLoading'
import { FacesBar } from '../../platform/reactions/FacesBar'
import { FacesShop } from '../../platform/reactions/FacesShop'
import { PlayerSheet } from '../../platform/reactions/PlayerSheet'
import { SaySheet } from '../../platform/reactions/SaySheet'
import { START_FEN } from '../rules/board'
import { GameLine } from '../rules/gameLine'
import { ChessLayout } from '../table/ChessLayout'
import { ChessReviewSheet } from '../table/ChessReviewSheet'
import { ChessScreen } from '../table/ChessScreen'
import { ChessSettingsSheet } from '../table/ChessSettingsSheet'
import { MoveStrip } from '../table/MoveStrip'
import { materialFromFen } from '../table/material'
import { positionAt } from '../table/positionAt'
import { type ChessMatchState, colorOf, isMatchOver, mySeatIn } from './chessMatchState'
import { type FollowedChessMatch, followChessMatch } from './followChessMatch'
import { GameActions } from './GameActions'
import { GameEnd } from './GameEnd'
import { GameNotice } from './GameNotice'
import { OnlineBoard } from './OnlineBoard'
import { SeatBar } from './SeatBar'
import { useTableTalk } from './useTableTalk'

const LOBBY = '/chess/lobby'

/** An online game that the user plays or watches: `/chess?match=7&watch=1`. */
export function ChessGame() {
  const [query] = useSearchParams()
  const match = query.get('match') ?? ''
  return <FollowedGame key={match} matchId={Number(match) || null} watching={query.get('watch') === '1'} />
}

function FollowedGame({ matchId, watching }: { matchId: number | null; watching: boolean }) {
  const navigate = useNavigate()
  const [match] = useState(() => followChessMatch(matchId, watching))
  const state = useStore(match.store)
  const talk = useTableTalk(match)
  const handleReaction = useEffectEvent(talk.handleReaction)
  useEffect(() => match.startFollowing((seat, emoji) => handleReaction(seat, emoji)), [match])

  const isGone = state.phase === 'gone'
  useEffect(() => {
    if (isGone) navigate(LOBBY, { replace: true })
  }, [isGone, navigate])

  if (!state.view)
    return (
      <div className="absolute inset-0 flex bg-bg">
        <MatchLoading onLeave={() => leaveTo(navigate, LOBBY)} />
      </div>
    )
  return <GameScreen match={match} state={state} view={state.view} talk={talk} />
}

interface GameScreenProps {
  match: FollowedChessMatch
  state: ChessMatchState
  view: NonNullable<ChessMatchState['view']>
  talk: ReturnType<typeof useTableTalk>
}

type OpenSheet = 'leave' | 'resign' | 'abort' | 'settings' | 'say' | 'shop' | 'review'

function GameScreen({ match, state, view, talk }: GameScreenProps) {
  const t = useT()
  const num = useNum()
  const locale = useLocale()
  const navigate = useNavigate()
  const [sheet, setSheet] = useState<OpenSheet | null>(null)
  const [facesOpen, setFacesOpen] = useState(false)
  const [person, setPerson] = useState<Person | null>(null)

  const { moves, pending, reviewPly, crowd } = state
  const seat = mySeatIn(state)
  const plays = seat !== null
  const over = isMatchOver(state)
  const line = new GameLine(START_FEN, pending ? [...moves, pending] : moves)
  const leaveToLobby = () => leaveTo(navigate, LOBBY)
  /** After the user's first move, the opponent's answer starts their clock. */
  const asksToLeave = plays && !over && view.tc !== 'daily' && line.moves.length > seat
  const onBack = () => (asksToLeave ? setSheet('leave') : leaveToLobby())
  useBackClose(plays && !over, onBack)
  const showsFaces = facesOpen && plays && !over
  useBackClose(showsFaces, () => setFacesOpen(false))
  const color = colorOf(seat)
  const plies = reviewPly ?? line.moves.length
  const board = reviewPly === null ? line.board : positionAt(line, reviewPly)
  const material = materialFromFen(board.fen())
  const closeSheet = () => setSheet(null)

  const seatBar = (at: number) => (
    <SeatBar
      match={state}
      seat={at}
      mine={at === seat}
      material={material}
      flights={talk.flights[at]!}
      phrase={talk.phrases[at]}
      onOpen={setPerson}
    />
  )
  const bottomSeat = seat ?? 0
  return (
    <ChessScreen
      title={t('game.chess')}
      sub={
        <>
          {t(`chess.tc.${view.tc}`)}
          {!plays && ` · ${t('chess.watching')}`}
          {crowd > 0 && (
            <>
              {' · '}
              <Eye size={14} aria-hidden="true" /> {num(crowd)}
            </>
          )}
        </>
      }
      onBack={onBack}
      onSettings={() => setSheet('settings')}
    >
      <ChessLayout
        top={seatBar(1 - bottomSeat)}
        bottom={seatBar(bottomSeat)}
        board={<OnlineBoard match={match} state={state} line={line} board={board} plies={plies} color={color} />}
        below={
          <div className="chess-below">
            <div className="relative">
              <GameNotice match={match} state={state} />
              <MoveStrip sans={line.sans} at={plies} onPick={(ply) => match.showPly(ply === line.sans.length ? null : ply)} />
              {reviewPly !== null && (
                <Button variant="ink" size="sm" className="absolute end-3 bottom-0 shadow-elev-2" onClick={() => match.showPly(null)}>
                  {t('chess.live')}
                </Button>
              )}
              {showsFaces && (
                <div className="chess-faces">
                  <FacesBar
                    entrance
                    onShop={() => setSheet('shop')}
                    onSend={(face) => {
                      setFacesOpen(false)
                      talk.sendFace(face)
                    }}
                  />
                </div>
              )}
            </div>
            {plays && (
              <GameActions
                state={state}
                seat={seat}
                facesOpen={facesOpen}
                onAbort={() => setSheet('abort')}
                onResign={() => setSheet('resign')}
                onDraw={() => void match.offerDraw()}
                onFaces={() => setFacesOpen(!facesOpen)}
                onChat={() => setSheet('say')}
              />
            )}
          </div>
        }
      />
      {over && <GameEnd id={match.id} state={state} onReview={() => setSheet('review')} onExit={leaveToLobby} />}
      <LeaveSheet
        open={sheet === 'leave' && !over}
        onClose={closeSheet}
        title={t('quiz.leave')}
        text={t('game.link.leave')}
        stay={t('chess.resign.no')}
        ways={[{ label: t('quiz.leave.go'), onClick: async () => leaveToLobby() }]}
      />
      <LeaveSheet
        open={sheet === 'resign' && !over}
        onClose={closeSheet}
        title={t('chess.resign.title')}
        text={t('chess.resign.body')}
        stay={t('chess.resign.no')}
        ways={[{ label: t('chess.resign.yes'), loses: true, onClick: match.resignMatch }]}
        icon={<Flag size={28} />}
      />
      <LeaveSheet
        open={sheet === 'abort' && !over}
        onClose={closeSheet}
        title={t('chess.abort.title')}
        text={t('chess.abort.body')}
        stay={t('chess.resign.no')}
        ways={[{ label: t('chess.action.abort'), onClick: match.abortMatch }]}
        icon={<Undo2 size={28} />}
      />
      <ChessSettingsSheet open={sheet === 'settings'} onClose={closeSheet} />
      <SaySheet open={sheet === 'say'} onClose={closeSheet} phrases={view.phrases} locale={locale} onSend={talk.sendPhrase} />
      <FacesShop open={sheet === 'shop'} onClose={closeSheet} />
      <PlayerSheet
        person={person}
        onClose={() => setPerson(null)}
        onQuickMessage={over || !plays || !view.phrases.length ? undefined : () => setSheet('say')}
      />
      <ChessReviewSheet open={sheet === 'review'} onClose={closeSheet} start={START_FEN} moves={moves} orientation={color} />
    </ChessScreen>
  )
}
