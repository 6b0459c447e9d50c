/*
 * Runs the screen of a game against the computer. useBotGame supplies the record, the line of
 * moves and the verdict, along with the actions that change them; this component derives from
 * these which position to show and what may be pressed. Looking back at an earlier position is
 * local state and leaves the game alone. When the game ends, an effect records a win and opens the
 * closing layers after a short delay. The address is rewritten once the game is stored, so that a
 * reload finds it again.
 */
import { Bot, Flag, Lightbulb, RefreshCw, Undo2 } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { useSearchParams } from 'react-router'
import { useMePerson } from '#/account/ownIdentity'
import { useNum, useT } from '#/core/i18n/hooks'
import { levelOf, useProgressStore } from '#/rewards/level/progressStore'
import { Button } from '#/ui/kit/buttons/Button'
import { isAtPath, leaveTo } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { LeaveSheet } from '../../platform/end/LeaveSheet'
import { START_FEN } from '../rules/board'
import { moveFrom, moveTo } from '../rules/moveWord'
import type { ColorLetter } from '../rules/pieces'
import { CheckBubble } from '../table/CheckBubble'
import { ChessActionButton } from '../table/ChessActionButton'
import { type CenterOf, ChessBoard } from '../table/ChessBoard'
import { ChessLayout } from '../table/ChessLayout'
import { ChessPlayerBar } from '../table/ChessPlayerBar'
import { ChessResultSheet } from '../table/ChessResultSheet'
import { ChessReviewSheet } from '../table/ChessReviewSheet'
import { ChessScreen } from '../table/ChessScreen'
import { ChessSettingsSheet } from '../table/ChessSettingsSheet'
import { useChessStore } from '../table/chessSettingsStore'
import { playChessSound } from '../table/chessSound'
import { MateOverlay } from '../table/MateOverlay'
import { MoveStrip } from '../table/MoveStrip'
import { materialFromFen } from '../table/material'
import { positionAt } from '../table/positionAt'
import { usePromotionLabels } from '../table/usePromotionLabels'
import { levelKey } from './botGame'
import { openBotGame } from './openBotGame'
import { useBotGame } from './useBotGame'

/**
 * One value holds the open layer, so two can't be open together. A mate goes from 'mate' to
 * 'result', other endings go straight to 'result', and closing 'review' leads back there.
 */
type Layer = 'resign' | 'settings' | 'mate' | 'result' | 'review'

/** Leaves time to see the last move. */
const MATE_AFTER_MS = 350
const RESULT_AFTER_MS = 500

/** A game against the computer, which runs entirely on the phone. */
export function ChessBot() {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const [query, setQuery] = useSearchParams()
  const me = useMePerson()
  const myLevel = useProgressStore(({ xp }) => levelOf(xp).level)
  const coordinates = useChessStore((settings) => settings.coordinates)
  const promoLabels = usePromotionLabels()

  const game = useBotGame(() => openBotGame(query))
  const { record, line, verdict, over, outcome, resigned, thinking, yourTurn } = game
  const { level, colour, moves, hints, undos } = record
  const [layer, setLayer] = useState<Layer | null>(null)
  const [flipped, setFlipped] = useState(false)
  /** An earlier position that the user is looking at. Ends with the next move. */
  const [browsed, setBrowsed] = useState<{ moves: readonly string[]; ply: number } | null>(null)

  const last = line.moves.length
  // A browsed ply counts only while its array is the very one in the record. When a move brings a
  // new array, the view falls back to the latest position without an effect to reset it.
  const ply = browsed?.moves === moves ? browsed.ply : last
  const live = ply === last
  const board = live ? line.board : positionAt(line, ply)
  // Ply n is the position after n moves, so the move that led to it has index n - 1. At ply 0
  // there is none, and no last move is marked.
  const move = line.moves[ply - 1]
  // Excludes resignation, so a game that was given up doesn't get the mate overlay.
  const mate = verdict.over && verdict.reason === 'checkmate' && !resigned
  // The side to move is the one that is mated, and its turn value shifted by three is the index of
  // its king. While an earlier position is shown, no king has fallen.
  const fallen = mate && live ? board.kings[board.turn >> 3]! : null
  // A fallen king gets no check bubble as well. Earlier positions still show their checks.
  const king = fallen === null && board.inCheck() ? board.kings[board.turn >> 3]! : null

  // After a reload, the address resumes the game instead of starting a new one.
  const isStored = useChessStore(({ local }) => local?.startedAt === record.startedAt)
  // True once the stored game is this one. Until then the store may hold another unfinished game,
  // and a reload with resume=1 would open that instead.
  const isNew = isStored && query.get('resume') !== '1'
  const keepGameInAddress = useEffectEvent(() => {
    // The user may have gone back while this was loading, and must not be brought back.
    if (isAtPath('/chess/bot')) setQuery({ resume: '1' }, { replace: true })
  })
  useEffect(() => {
    if (isNew) keepGameInAddress()
  }, [isNew])

  const finishGame = useEffectEvent((): ReturnType<typeof setTimeout> => {
    // Recorded before the timers, so leaving the screen during the delay doesn't lose the win.
    if (outcome === 'win') useChessStore.getState().beat(level)
    // Returns before the sound below, which is for endings without a mate.
    if (mate) return setTimeout(() => setLayer('mate'), MATE_AFTER_MS)
    playChessSound(outcome === 'draw' ? 'draw' : 'lose')
    return setTimeout(() => setLayer('result'), RESULT_AFTER_MS)
  })
  // Runs when over changes, not at each render. The cleanup cancels the timer if the user leaves
  // or another game begins, so a late result can't open on top of it.
  useEffect(() => {
    if (!over) return
    const timer = finishGame()
    return () => clearTimeout(timer)
  }, [over])

  const leaveToLobby = () => leaveTo(navigate, '/chess/lobby')
  const closeLayer = () => setLayer(null)
  // Picking the last ply clears the browsing state, which makes the board live again. Other plies
  // are stored with the array they belong to.
  const showPly = (to: number) => setBrowsed(to === last ? null : { moves, ply: to })
  // Compared with null, because a square numbered 0 would count as false.
  const checkBubble = (centerOf: CenterOf) => king !== null && <CheckBubble {...centerOf(king)} ply={ply} />

  // Taken from the latest position, so the players' bars stay current while an earlier one is on
  // the board.
  const material = materialFromFen(line.board.fen())
  // The lead from the user's side. With Black, 30 for White and 33 for Black give -1 × (30 - 33) =
  // 3: the user's bar gets 3, and the computer's gets 0 because negative leads are cut off.
  const lead = (colour === 'w' ? 1 : -1) * (material.w - material.b)
  const [mine, theirs] = colour === 'w' ? [material.takenByW, material.takenByB] : [material.takenByB, material.takenByW]
  const botColor: ColorLetter = colour === 'w' ? 'b' : 'w'
  const botBar = (
    <ChessPlayerBar
      p={{
        name: `${t('chess.bot.name')} · ${t(levelKey(level))}`,
        level,
        color: botColor,
        here: true,
        taken: theirs,
        lead: Math.max(0, -lead),
      }}
      running={thinking}
      avatar={
        <span className="grid size-10 place-items-center rounded-full bg-brand-soft text-brand">
          <Bot size={22} />
        </span>
      }
      aside={thinking && <span className="small shrink-0 text-ink-muted">{t('chess.bot.thinking')}</span>}
    />
  )
  const myBar = (
    <ChessPlayerBar
      p={{ name: me.name, person: me, level: myLevel, color: colour, here: true, taken: mine, lead: Math.max(0, lead) }}
      running={yourTurn}
      you
    />
  )

  return (
    <ChessScreen
      title={t('chess.bot.title')}
      sub={`${t('chess.level.n', { n: num(level) })} · ${t(levelKey(level))}`}
      onBack={leaveToLobby}
      onSettings={() => setLayer('settings')}
    >
      <ChessLayout
        top={flipped ? myBar : botBar}
        bottom={flipped ? botBar : myBar}
        board={
          <ChessBoard
            board={board}
            version={`${game.version}:${live ? 'live' : ply}`}
            orientation={flipped ? botColor : colour}
            interactive={live && yourTurn && !thinking ? colour : null}
            onMove={over ? undefined : game.play}
            lastMove={move === undefined ? null : { from: moveFrom(move), to: moveTo(move) }}
            fallen={fallen}
            arrows={live ? game.arrows : undefined}
            coordinates={coordinates}
            overlay={checkBubble}
            promoLabels={promoLabels}
            ariaLabel={t('chess.title')}
          />
        }
        below={
          <div className="chess-below">
            <div className="relative">
              <MoveStrip sans={line.sans} at={ply} onPick={showPly} />
              {!live && (
                <Button variant="ink" size="sm" className="absolute end-3 top-0 shadow-elev-2" onClick={() => setBrowsed(null)}>
                  {t('chess.live')}
                </Button>
              )}
            </div>
            <div className="chess-actions">
              <ChessActionButton
                icon={<Lightbulb size={21} />}
                label={t('chess.action.hint')}
                tone="brand"
                badge={hints > 0 ? num(hints) : null}
                disabled={!yourTurn || thinking}
                onClick={() => {
                  // Hint arrows are drawn on the live position alone, so browsing has to end
                  // before the hint arrives.
                  setBrowsed(null)
                  void game.askHint()
                }}
              />
              <ChessActionButton
                icon={<Undo2 size={21} />}
                label={t('chess.action.undo')}
                disabled={thinking || over || last === 0}
                onClick={game.undo}
              />
              <ChessActionButton icon={<RefreshCw size={21} />} label={t('chess.action.flip')} onClick={() => setFlipped(!flipped)} />
              <ChessActionButton
                icon={<Flag size={21} />}
                label={t('chess.action.resign')}
                tone="danger"
                disabled={over || last < 2}
                onClick={() => setLayer('resign')}
              />
            </div>
          </div>
        }
      />

      <LeaveSheet
        open={layer === 'resign'}
        onClose={closeLayer}
        title={t('chess.resign.title')}
        text={t('chess.resign.botBody')}
        stay={t('chess.resign.no')}
        ways={[{ label: t('chess.resign.yes'), loses: true, onClick: async () => game.resign() }]}
        icon={<Flag size={28} />}
      />
      <ChessSettingsSheet open={layer === 'settings'} onClose={closeLayer} />
      {layer === 'mate' && (
        <MateOverlay who={outcome === 'win' ? 'you' : 'them'} moves={Math.ceil(last / 2)} onContinue={() => setLayer('result')} />
      )}
      <ChessResultSheet
        open={layer === 'result'}
        outcome={outcome}
        reason={resigned ? 'resign' : verdict.over ? verdict.reason : null}
        plies={last}
        note={outcome === 'win' ? (level < 10 ? t('chess.bot.unlocked', { n: num(level + 1) }) : t('chess.bot.champion')) : null}
        onReview={() => setLayer('review')}
        onAgain={() => {
          // The result is closed by hand, because the layer is separate from the game and would
          // stay open over the next one.
          closeLayer()
          game.startNextGame()
        }}
        againLabel={outcome === 'win' && level < 10 ? t('chess.bot.nextLevel') : undefined}
        onExit={() => {
          closeLayer()
          leaveToLobby()
        }}
      >
        {hints + undos > 0 && <p className="small text-ink-muted">{t('chess.bot.helped', { hints: num(hints), undos: num(undos) })}</p>}
      </ChessResultSheet>
      <ChessReviewSheet open={layer === 'review'} onClose={() => setLayer('result')} start={START_FEN} moves={moves} orientation={colour} />
    </ChessScreen>
  )
}
