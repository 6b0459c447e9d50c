/*
 * Lays out a running game: header, player cards above and below the board, and a dock with status
 * text, die and side buttons. The state comes from the table's store in two versions: the board
 * gets the newest one, and the cards and controls get a copy that is painted slightly later.
 * Actions go the other way, through `seat`, which rolls, moves or ends autoplay and whose results
 * come back through the store. Sheets, the reactions bar and the selected player are local state.
 * Local and online games share the view, and online extras arrive as optional props.
 */
import { Flag, LogOut, MessageCircle, Settings, Volume2, VolumeX } from 'lucide-react'
import { type CSSProperties, type ReactNode, useEffect, useRef, useState } from 'react'
import { useStore } from 'zustand'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { isSampleId } from '#/core/net/request/sampleIds'
import { playSfx } from '#/core/sound/sfx'
import { diceSkinOf } from '#/games/dice/diceSkins'
import { LudoDie } from '#/games/dice/LudoDie'
import { GameSettingsSheet } from '#/games/platform/hub/GameSettingsSheet'
import { keepInView } from '#/games/platform/keepInView'
import type { MatchPresence } from '#/games/platform/match/gameMatch'
import { FacesShop } from '#/games/platform/reactions/FacesShop'
import type { ReactionId } from '#/games/platform/reactions/gameReactions'
import { OpenFaces } from '#/games/platform/reactions/OpenFaces'
import { PlayerSheet } from '#/games/platform/reactions/PlayerSheet'
import { ReactionOverlay } from '#/games/platform/reactions/ReactionOverlay'
import type { ReactionFlight } from '#/games/platform/reactions/useReactionOverlay'
import { useGameSound } from '#/games/platform/useGameSound'
import { usePaintedValue } from '#/lib/usePaintedValue'
import { WalletBalances } from '#/rewards/WalletBalances'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { Count } from '#/ui/kit/text/Count'
import { useSheetQueue } from '#/ui/navigation/interruptions/whenFree'
import { cornerOf, spinFor } from '../rules/ludoSeats'
import { LudoShop } from '../stall/LudoShop'
import { useLudoLoadout, useUnownedLudoCount } from '../stall/ludoLoadout'
import { pawnSetOf } from '../stall/ludoPawnSets'
import { LUDO_THEMES } from '../stall/ludoThemes'
import type { LudoSeat } from './createLudoSeat'
import { LudoBoard } from './LudoBoard'
import { LudoPlace } from './LudoPlace'
import { LudoSeatCard } from './LudoSeatCard'
import { LudoTurnClock } from './LudoTurnClock'
import { LudoTurnRing } from './LudoTurnRing'
import { LUDO_PLACES } from './ludoResults'
import {
  canMove,
  canRoll,
  findOnlyMove,
  findTopCapturer,
  isMyTurn,
  isTableOver,
  type LudoTableHandle,
  pawnsHome,
  shownSeat,
  turnKeyOf,
} from './ludoTable'
import { SeatMark } from './SeatMark'
import type { LudoPlayer } from './useLudoPlayers'
import { useTurnSeconds } from './useTurnSeconds'
import './ludoTable.css'

/** The order in which the cards appear: the far corners first. */
const ENTRANCE = [0, 1, 3, 2]

/** Only real people can be visited, reported or blocked. */
const isRealPlayer = ({ person }: LudoPlayer) => person !== null && !isSampleId(person.id)

interface LudoTableViewProps {
  table: LudoTableHandle
  /** The user's possible actions. May arrive a moment later than the board. */
  seat: LudoSeat | null
  /** By seat number. */
  players: readonly LudoPlayer[]
  /** The table's name. */
  code: string | null
  /** Content below the header, for online matches. */
  bar?: ReactNode
  /**
   * Reactions currently drawn over the board.
   */
  flights: readonly ReactionFlight[]
  onReact: (id: ReactionId) => void
  /**
   * Shows the report button. If both this and `bar` are missing, the row below the header isn't
   * rendered at all.
   */
  onReport?: () => void
  onLeave: () => void
}

/** The board with players and controls, for both local and online games. */
export function LudoTableView(props: LudoTableViewProps) {
  const { table, seat, players, code, bar, flights, onReact, onReport, onLeave } = props
  const t = useT()
  const num = useNum()
  // The board and its pick handler must both use this version. Otherwise the pawns on screen and
  // the permission to move them could belong to different states.
  const newest = useStore(table.store)
  /** The board renders first, and everything around it one frame later, so that it doesn't delay the pawn's animation. */
  const now = usePaintedValue(newest)
  // These values can trail the board by a frame. Everything outside the board reads them, so that
  // cards, die and status text agree with one another.
  const { game, me, watching, throwing, landed, kills, coins, rolls, presence, autoplay, say, jump } = now
  const worn = useLudoLoadout()
  const unowned = useUnownedLudoCount()
  const [sound, setSound] = useGameSound()
  const [facesOpen, setFacesOpen] = useState(false)
  // One value for three sheets, so opening one closes another. The reactions bar and the player
  // sheet have their own state.
  const [sheet, setSheet] = useState<'shop' | 'facesShop' | 'settings' | null>(null)
  const closeSheet = () => setSheet(null)
  // The player whose sheet is open, or null when it is closed.
  const [player, setPlayer] = useState<LudoPlayer | null>(null)

  // The user's own dice skin, which is used for the dice on all cards and not just for the user's.
  const skin = diceSkinOf(worn.dice)
  // Turns the seats' corners according to the user's seat, so that the cards can be placed
  // relative to it.
  const spin = spinFor(me)
  const over = isTableOver(now)
  const isOwnTurn = isMyTurn(now)
  // The seat can arrive after the board, so the die stays disabled until there is something to
  // roll with, even if the state already allows a roll.
  const ready = seat !== null && canRoll(now)
  // The seat that the dock and the cards present as active. The name and the colour of the status
  // line follow it too.
  const active = shownSeat(now)
  // Joins both parts with a space, so a change in either yields a new key. The rings and the
  // turn's seconds share this key and thus agree on when a turn begins.
  const turnKey = `${jump} ${turnKeyOf(now)}`
  // One value for the card rings, the ring on the die and the clock, so they all divide the turn
  // in the same way.
  const turnSeconds = useTurnSeconds(now, turnKey)
  /** A local game waits while a sheet covers it. */
  const isPaused = useSheetQueue(({ isCovered }) => isCovered) && now.deadlineAt === null
  // A seat number that is compared with each card's own, so at most one card carries the mark.
  const wanted = findTopCapturer(kills)
  /** Of a user who has finished while others play on. */
  const place = watching || over ? undefined : LUDO_PLACES[game.ranking.indexOf(me)]
  // Autoplay is no longer announced once the game is over or the user has a place. The status line
  // is then free for the result.
  const away = autoplay && !over && !place
  // A message in `say` goes before the user's place. While the user still plays, `indexOf` gives
  // -1 and there is no place. With a ranking of [2, 0] and the user on seat 0, it gives 1, so the
  // second place is announced. Autoplay in turn goes before both in the status line.
  const news = say ? t(say.key) : place && t('ludo.placed', { place: t(`ludo.end.${place}`) })

  // Moves the keyboard focus from the die to the selectable pawns, and back.
  const key = useRef<HTMLButtonElement>(null)
  const board = useRef<HTMLDivElement>(null)
  // True only if the user really has to pick a pawn. When findOnlyMove returns a move, there is
  // nothing to choose and the focus stays where it is.
  const chooses = canMove(now) && findOnlyMove(game) === null
  useEffect(() => {
    // Moves the focus only if it is on the die, so a user who is in the header or in a sheet isn't
    // pulled away. The effect runs after the commit, when the pawns can be found in the DOM, and
    // takes the first one that isn't disabled.
    if (chooses && document.activeElement === key.current)
      board.current?.querySelector<HTMLElement>('.ludo-pawn:not([data-disabled])')?.focus()
  }, [chooses])
  function pickPawn(pawn: number): void {
    // `preventScroll` keeps the browser from scrolling to the dock when the focus returns. This
    // comes before the move, while the picked pawn is still selectable.
    key.current?.focus({ preventScroll: true })
    seat?.move(pawn)
  }

  // Filtering comes before numbering, so empty seats leave no gap in the entrance: with seats 0
  // and 2, the cards get orders 0 and 1 and start 90 ms apart.
  const cards = ENTRANCE.filter((seatNumber) => game.seats.includes(seatNumber)).map((seatNumber, order) => {
    const corner = cornerOf(seatNumber, spin)
    // No card is active after the end, whatever `active` says. `setPlayer` is passed directly
    // because React keeps its identity, while a new arrow function would make the memoised card
    // render every time.
    const card = (
      <LudoSeatCard
        key={seatNumber}
        corner={corner}
        order={order}
        turnKey={turnKey}
        skin={skin}
        player={players[seatNumber]!}
        active={!over && seatNumber === active}
        throwing={throwing === seatNumber}
        steps={turnSeconds}
        kills={kills[seatNumber]!}
        coins={coins[seatNumber]!}
        presence={presence[seatNumber] as MatchPresence | undefined}
        home={pawnsHome(game, seatNumber)}
        pawns={game.cfg.pawns}
        roll={rolls[seatNumber]!}
        wanted={wanted === seatNumber}
        onOpen={isRealPlayer(players[seatNumber]!) ? setPlayer : undefined}
      />
    )
    // Keeps the vertical half beside the card, because the seat number alone doesn't tell it: it
    // depends on the spin.
    return { top: corner.startsWith('top'), card }
  })
  // Called once with true and once with false, so each card lands in exactly one row. The column
  // within the row is set by the card itself.
  const seatRow = (top: boolean) => (
    <div className={cn('ludo-seats', top && 'is-top')}>{cards.filter((seatCard) => seatCard.top === top).map(({ card }) => card)}</div>
  )
  // Fills the name into the status text for watched and awaited turns.
  const name = players[active]!.name

  // The board sits between the two card rows, and the sheets come last and stay mounted with an
  // `open` flag. A watcher gets no die button, which leaves room for the reactions between the
  // side buttons.
  return (
    <LudoPlace theme={LUDO_THEMES[worn.boards]!} className="ludo-table">
      <header className="ludo-head">
        <h1 className="sr-only">{t('game.monch')}</h1>
        <PlainButton aria-label={t('ludo.leave')} className="ludo-round table-lip" onClick={onLeave}>
          <LogOut size={19} className="mirror" />
        </PlainButton>
        <span className="ludo-code">
          <span>{code}</span>
        </span>
        <WalletBalances />
        <PlainButton
          role="switch"
          aria-checked={sound}
          aria-label={t('ludo.pref.sound')}
          className="ludo-round table-lip"
          feel="select"
          onClick={() => {
            setSound(!sound)
            // `sound` still holds the value from before the tap, so the sample plays when sound is
            // switched on and not when it is switched off.
            if (!sound) playSfx('dice-land')
          }}
        >
          {sound ? <Volume2 size={19} /> : <VolumeX size={19} />}
        </PlainButton>
        <PlainButton aria-label={t('ludo.settings')} className="ludo-round table-lip" onClick={() => setSheet('settings')}>
          <Settings size={19} />
        </PlainButton>
      </header>
      {(bar || onReport) && (
        <div className="ludo-bar">
          {bar}
          {onReport && (
            <PlainButton aria-label={t('ludo.report.title')} className="hit ms-auto p-1" onClick={onReport}>
              <Flag size={16} />
            </PlainButton>
          )}
        </div>
      )}

      {seatRow(true)}
      <div className="ludo-stage">
        <div ref={board} className="ludo-fit">
          <LudoBoard
            me={newest.me}
            mine={isMyTurn(newest)}
            pay={newest.pay}
            jump={newest.jump}
            state={newest.game}
            theme={LUDO_THEMES[worn.boards]!}
            pawns={pawnSetOf(worn.pawns)}
            onPick={canMove(newest) && seat ? pickPawn : undefined}
          />
          <ReactionOverlay items={flights} />
        </div>
      </div>
      {seatRow(false)}

      <div ref={keepInView} className="ludo-dock">
        <p role="status" className="sr-only">
          {landed && (
            <span key={landed.n}>
              {landed.seat === me && !watching
                ? t('ludo.threw.me', { n: num(landed.value) })
                : t('ludo.threw', { name: players[landed.seat]!.name, n: num(landed.value) })}
            </span>
          )}
        </p>
        <p
          className={cn('ludo-turn table-lip', away ? 'ludo-away' : news && 'is-news')}
          style={{ '--seat': players[active]!.color } as CSSProperties}
        >
          {!away && !news && <SeatMark seat={active} />}
          {/* A single status element for all texts, because screen readers don't announce an element that is created together with its text. */}
          <span role="status" className="truncate">
            {away
              ? t('ludo.afk.on')
              : (news ??
                t(over ? 'ludo.end.title' : isOwnTurn ? 'ludo.yourTurn' : watching ? 'ludo.watching' : 'ludo.waitingTurn', { name }))}
          </span>
          {away && (
            <PlainButton className="hit" feel="select" onClick={() => seat?.endAutoplay()}>
              {t('ludo.afk.resume')}
            </PlainButton>
          )}
          {!away && !news && !over && <LudoTurnClock deadlineAt={now.deadlineAt} seconds={turnSeconds} />}
        </p>
        <div dir="ltr" className="ludo-keys">
          <PlainButton
            aria-label={t('ludo.chat')}
            aria-expanded={facesOpen}
            className="ludo-side table-lip"
            feel="select"
            onClick={() => setFacesOpen(!facesOpen)}
          >
            <MessageCircle size={24} />
          </PlainButton>
          {!watching && (
            <PlainButton
              ref={key}
              aria-label={t('ludo.roll')}
              disabled={!ready}
              className={cn('ludo-key', isOwnTurn && 'is-mine')}
              style={{ '--seat': players[me]!.color } as CSSProperties}
              onClick={() => seat?.roll()}
            >
              {isOwnTurn && (
                <LudoTurnRing
                  turnKey={turnKey}
                  shape="key"
                  active={throwing === null && !isPaused}
                  steps={turnSeconds}
                  onWarning={(left) => haptic(left === 1 ? 'launch' : 'medium')}
                />
              )}
              <LudoDie value={rolls[me]!.value} turn={rolls[me]!.turn} ready={ready} rolling={throwing === me} skin={skin} />
            </PlainButton>
          )}
          <PlainButton aria-label={t('ludo.shop')} className="ludo-side table-lip" feel="select" onClick={() => setSheet('shop')}>
            <img src="/toys/shop.webp" alt="" width={46} height={46} draggable={false} />
            <Count value={unowned} className="absolute -top-1 -right-1" />
          </PlainButton>
        </div>
        {facesOpen && (
          <OpenFaces
            className={cn('ludo-faces table-lip', watching && 'is-between')}
            onClose={() => setFacesOpen(false)}
            onShop={() => {
              // The bar and the sheet are separate states, so the bar has to be closed explicitly
              // or it would stay open under the shop.
              setFacesOpen(false)
              setSheet('facesShop')
            }}
            onSend={(id) => {
              // Sending a reaction ends autoplay just as the resume button does. Without a seat
              // this step is skipped, and the reaction is still sent.
              seat?.endAutoplay()
              onReact(id)
            }}
          />
        )}
      </div>

      <LudoShop open={sheet === 'shop'} onClose={closeSheet} />
      <FacesShop open={sheet === 'facesShop'} onClose={closeSheet} />
      <GameSettingsSheet open={sheet === 'settings'} onClose={closeSheet} />
      <PlayerSheet
        person={player?.person ?? null}
        face={player?.src}
        name={player?.name}
        onClose={() => setPlayer(null)}
        onQuickMessage={() => setFacesOpen(true)}
      />
    </LudoPlace>
  )
}
