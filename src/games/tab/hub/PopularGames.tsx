import { Star } from 'lucide-react'
import { useRef } from 'react'
import { useCount, useNum, useT } from '#/core/i18n/hooks'
import { type CatalogueGame, type CatalogueRow, GAME_NAME_KEYS, HUB_LEAD_GAME, seatsFor } from '#/games/platform/gameCatalogue'
import { GameArt } from '#/games/platform/hub/GameArt'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { useCameNear } from '#/ui/kit/scrolling/useCameNear'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { ChallengeCell, WeeklyRankCell } from './GameCells'

interface PopularGamesProps {
  games: readonly CatalogueGame[]
  rows: readonly CatalogueRow[] | null
  /** Shows the user's ranks, which have to be requested from the server. */
  ranked: boolean
  onOpen: (game: CatalogueGame['id']) => unknown
}

/** The row of games, each with the user's progress. */
export function PopularGames({ games, rows, ranked, onOpen }: PopularGamesProps) {
  const inOrder = [...games].sort((a, b) => Number(b.id === HUB_LEAD_GAME) - Number(a.id === HUB_LEAD_GAME))
  return (
    <Scroller fade={false} className="-mx-4 scrollbar-none flex gap-2.5 px-4">
      {inOrder.map((game) => (
        <GameCard
          key={game.id}
          game={game}
          rating={rows?.find(({ id }) => id === game.id)?.rating?.avg ?? null}
          ranked={ranked}
          onOpen={onOpen}
        />
      ))}
    </Scroller>
  )
}

interface GameCardProps extends Pick<PopularGamesProps, 'ranked' | 'onOpen'> {
  game: CatalogueGame
  rating: number | null
}

const CHIP =
  'absolute top-2 z-1 flex min-h-5 items-center gap-1 whitespace-nowrap rounded-full over-photo px-1.5 font-bold text-[10px] leading-none'

function GameCard({ game: { id, players }, rating, ranked, onOpen }: GameCardProps) {
  const t = useT()
  const num = useNum()
  const count = useCount()
  const navigate = useNavigate()
  const card = useRef<HTMLElement>(null)
  // Waits until the card is near the visible area, because a rank requires the whole leaderboard of the game.
  const seen = useCameNear(card)
  return (
    <article ref={card} className="relative w-[max(148px,5.4lh)] shrink-0 rounded-[22px] bg-surface shadow-elev-1">
      <PlainButton className="block w-full rounded-t-[22px] transition-opacity active:opacity-85" feel="medium" onClick={() => onOpen(id)}>
        <span className="hub-art">
          <GameArt game={id} className="size-full rounded-none" />
          <span className={cn(CHIP, 'end-2')}>
            {players === null ? t('game.seatsN', { n: num(seatsFor(id)) }) : t('game.players', { n: count(players) })}
          </span>
          <b className="h3 absolute inset-x-2 bottom-1.5 z-1 truncate text-center text-white">{t(GAME_NAME_KEYS[id])}</b>
        </span>
      </PlainButton>
      <PlainButton
        aria-label={[t('games.page.open', { name: t(GAME_NAME_KEYS[id]) }), rating !== null && num(rating)].filter(Boolean).join(' — ')}
        className={cn(CHIP, 'hit start-2')}
        feel="select"
        onClick={() => navigate(`/games/${id}`)}
      >
        <Star aria-hidden="true" size={10} className="fill-gold-metal text-gold-metal" />
        {rating !== null && num(rating)}
      </PlainButton>
      <footer className="grid h-11 grid-cols-2 divide-x divide-line">
        <ChallengeCell game={id} />
        {ranked && seen && <WeeklyRankCell game={id} />}
      </footer>
    </article>
  )
}
