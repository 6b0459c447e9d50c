import { ArrowLeft, UserPlus } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useT } from '#/core/i18n/hooks'
import { useDiceSkin } from '#/games/dice/wornDice'
import type { GameId } from '#/games/platform/gameCatalogue'
import { FacesBar } from '#/games/platform/reactions/FacesBar'
import { FacesShop } from '#/games/platform/reactions/FacesShop'
import type { ReactionId } from '#/games/platform/reactions/gameReactions'
import { ReactionOverlay } from '#/games/platform/reactions/ReactionOverlay'
import type { ReactionFlight } from '#/games/platform/reactions/useReactionOverlay'
import { GameHeaderCard } from '#/games/platform/reviews/GameHeaderCard'
import type { Person } from '#/people/person'
import { openPersonSheet } from '#/people/personSheetStore'
import { WalletBalances } from '#/rewards/WalletBalances'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { useLudoSet } from '../stall/ludoLoadout'
import { LUDO_THEMES } from '../stall/ludoThemes'
import { LudoPlace } from '../table/LudoPlace'
import { LudoTiles } from '../table/LudoTiles'
import { LudoLobbySeat } from './LudoLobbySeat'
import type { LobbyPeople } from './lobbySeats'
import './lobby.css'

interface LobbyViewProps {
  game: GameId
  order: readonly number[]
  people: LobbyPeople
  /** The number of a private table, in localised digits. Nobody needs that of a public one. */
  code?: string
  /** The throws for the first turn, by seat. Null before they begin. */
  throws?: Readonly<Record<number, number>> | null
  first?: number | null
  /** The reason why the match hasn't begun, such as a free seat. */
  note?: string | null
  /** The game counts for a cup. */
  forCup?: boolean
  flights: readonly ReactionFlight[]
  onReact: (id: ReactionId) => void
  /** Without it, the user can't invite anyone to this table. */
  onInvite?: () => void
  /** Leaves the page, while the table stays open. */
  onBack: () => void
  onQuit?: () => void
  /** The main button. */
  children: ReactNode
}

/** The table before the game, with its players and free seats. */
export function LobbyView(props: LobbyViewProps) {
  const {
    game,
    order,
    people,
    code,
    throws = null,
    first = null,
    note,
    forCup,
    flights,
    onReact,
    onInvite,
    onBack,
    onQuit,
    children,
  } = props
  const t = useT()
  const theme = LUDO_THEMES[useLudoSet(({ boards }) => boards)]!
  const skin = useDiceSkin()
  const [shopOpen, setShopOpen] = useState(false)
  const full = order.every((seat) => people[seat] !== undefined)
  return (
    <LudoPlace theme={theme} className="ludo-lobby">
      <header className="ludo-head">
        <PlainButton aria-label={t('ludo.lobby.leave')} className="ludo-round table-lip" feel="select" onClick={onBack}>
          <ArrowLeft size={20} className="mirror" />
        </PlainButton>
        <span className="min-w-min flex-1">
          <h1 className="small truncate font-bold">{code ? t('ludo.lobby.table', { n: code }) : t('lobby.table.title')}</h1>
          <span className="tiny block">{t('ludo.lobby.stays')}</span>
        </span>
        <WalletBalances />
      </header>
      <div className="px-5 pt-1 text-center">
        <GameHeaderCard key={game} game={game} withName className="table-lip rounded-full px-3 py-0.5" />
      </div>

      <div dir="ltr" className={cn('lobby-seats', order.length === 2 && 'is-duel')}>
        <div className={cn('lobby-board', first !== null && 'is-locked')} style={{ background: theme.slab }}>
          {theme.board ? <img src={theme.board} alt="" draggable={false} /> : <LudoTiles />}
        </div>
        {order.map((seat) => (
          <div key={seat} className={`lobby-place at-${seat}`}>
            <LudoLobbySeat
              seat={seat}
              onInvite={onInvite}
              onQuit={onQuit}
              person={people[seat]}
              thrown={throws ? { value: throws[seat] ?? null } : undefined}
              skin={skin}
              first={first === seat}
              onOpen={(person: Person) => openPersonSheet(person)}
            />
          </div>
        ))}
        <ReactionOverlay items={flights} />
      </div>

      <footer className="lobby-foot">
        <p role="status" className="small min-h-5 text-center font-bold">
          {note}
        </p>
        <p className="table-lip small flex items-center gap-3 rounded-card px-3 py-1.5">
          <img src="/toys/ludo.webp" alt="" width={40} height={40} draggable={false} />
          {t(
            `ludo.lobby.host.${full ? (throws ? 'full' : 'ready') : code ? (order.length > 2 ? 'four' : 'two') : forCup ? 'cup' : 'filling'}`,
          )}
        </p>
        <div className="flex items-center gap-2">
          <div className="min-w-0 flex-1">
            <FacesBar onSend={onReact} onShop={() => setShopOpen(true)} />
          </div>
          {onInvite && (
            <PlainButton aria-label={t('ludo.lobby.invite')} className="ludo-round table-lip" feel="select" onClick={onInvite}>
              <UserPlus size={20} />
            </PlainButton>
          )}
        </div>
        {children}
      </footer>
      <FacesShop open={shopOpen} onClose={() => setShopOpen(false)} />
    </LudoPlace>
  )
}
