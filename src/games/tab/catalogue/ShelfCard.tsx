import { ChevronRight, Star } from 'lucide-react'
import type { ReactNode } from 'react'
import { useDigits, useNum, usePick, useT } from '#/core/i18n/hooks'
import { GAME_NAME_KEYS, type GameEntry } from '#/games/platform/gameCatalogue'
import { GameArt } from '#/games/platform/hub/GameArt'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { NextGameArt } from '../upcoming/NextGameArt'
import type { NextGame } from '../upcoming/nextGamesStore'
import { LiveDot } from './LiveDot'

const CHIP = 'tiny absolute z-1 flex min-h-5 items-center gap-1 rounded-full over-photo px-2 font-bold leading-none'

interface ShelfCardProps {
  name: string
  picture: ReactNode
  facts: ReactNode
  /** Fills its cell in a grid. */
  wide?: boolean
  onOpen: () => void
}

function ShelfCard({ name, picture, facts, wide, onOpen }: ShelfCardProps) {
  return (
    <PlainButton
      className={cn('shrink-0 text-start transition-transform active:scale-[0.97]', wide ? 'w-full' : 'w-text-29')}
      feel="select"
      onClick={() => onOpen()}
    >
      <span className="game-panel shadow-elev-1">{picture}</span>
      <b className="small mt-1.5 block truncate px-0.5">{name}</b>
      {/* Facts without enough room are hidden completely, because a truncated number would be wrong. */}
      <span className="tiny flex h-[1lh] flex-wrap items-center gap-x-1 overflow-hidden px-0.5 text-ink-muted">{facts}</span>
    </PlainButton>
  )
}

interface ShelfGameCardProps extends Pick<ShelfCardProps, 'wide' | 'onOpen'> {
  entry: GameEntry
}

export function ShelfGameCard({ entry: { id, seats, minutes, rating, live, isNew }, ...card }: ShelfGameCardProps) {
  const t = useT()
  const num = useNum()
  const digits = useDigits()
  return (
    <ShelfCard
      {...card}
      name={t(GAME_NAME_KEYS[id])}
      picture={
        <>
          <GameArt game={id} className="size-full rounded-none" />
          {isNew && <span className={cn(CHIP, 'start-2 top-2')}>{t('games.new')}</span>}
          <span className={cn(CHIP, 'end-2 top-2')}>{t('games.seats', { n: num(seats) })}</span>
          {live !== null && live > 0 && (
            <span className={cn(CHIP, 'start-2 bottom-2')}>
              <LiveDot />
              {num(live)}
            </span>
          )}
        </>
      }
      facts={
        <>
          <span>{t('games.minutes', { n: num(minutes[0]) })}</span>
          {rating && (
            <>
              <span className="flex items-center gap-0.5">
                <Star aria-hidden="true" size={11} className="fill-gold-metal text-gold-metal" /> {digits(rating.avg)}
              </span>
              <span>({num(rating.count)})</span>
            </>
          )}
        </>
      }
    />
  )
}

/** Nard has no page of its own, so its card opens the lobby. */
export function NardCard(card: Pick<ShelfCardProps, 'wide' | 'onOpen'>) {
  const t = useT()
  const num = useNum()
  return (
    <ShelfCard
      {...card}
      name={t('game.nard')}
      picture={
        <>
          <img src="/game/next/backgammon.webp" alt="" loading="lazy" draggable={false} className="size-full object-cover" />
          <span className={cn(CHIP, 'start-2 top-2')}>{t('games.new')}</span>
          <span className={cn(CHIP, 'end-2 top-2')}>{t('games.seats', { n: num(2) })}</span>
        </>
      }
      facts={t('games.minutes', { n: num(5) })}
    />
  )
}

interface ComingGameCardProps extends Pick<ShelfCardProps, 'wide' | 'onOpen'> {
  game: NextGame
}

/** An upcoming game, a little paler than the available ones. */
export function ComingGameCard({ game, ...card }: ComingGameCardProps) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const [least, most] = game.players
  return (
    <ShelfCard
      {...card}
      name={pick(game.title)}
      picture={
        <>
          <NextGameArt game={game} size="xl" className="size-full saturate-70" />
          <span className={cn(CHIP, 'start-2 top-2')}>{t(game.state === 'next' ? 'games.building' : 'games.soon')}</span>
        </>
      }
      facts={
        <>
          <span className="min-w-0 flex-1 truncate">
            {least === most ? t('games.seats', { n: num(least) }) : t('games.seats.range', { a: num(least), b: num(most) })}
          </span>
          <ChevronRight aria-hidden="true" size={13} className="mirror shrink-0" />
        </>
      }
    />
  )
}
