import { Star } from 'lucide-react'
import { haptic } from '#/core/device/haptics'
import { useCount, useDigits, useNum, useT } from '#/core/i18n/hooks'
import { GAME_NAME_KEYS, type GameEntry } from '#/games/platform/gameCatalogue'
import { GameArt } from '#/games/platform/hub/GameArt'
import { Button } from '#/ui/kit/buttons/Button'
import { Card } from '#/ui/kit/Card'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { SectionHeader } from '#/ui/kit/lists/SectionHeader'
import { favoriteGames } from './catalogue'

interface FavoriteGamesProps {
  entries: readonly GameEntry[]
  onOpen: (game: GameEntry['id']) => void
  onPlay: (game: GameEntry['id']) => void
}

/** The three most popular games. Hidden if there is only one. */
export function FavoriteGames({ entries, onOpen, onPlay }: FavoriteGamesProps) {
  const t = useT()
  const { games, by } = favoriteGames(entries)
  if (games.length < 2) return null
  return (
    <section>
      <SectionHeader title={t('games.top.title')} hint={t(by === 'stars' ? 'games.top.stars' : 'games.top.players')} />
      <Card className="divide-y divide-line overflow-hidden">
        {games.map((entry, k) => (
          <FavoriteGameRow key={entry.id} entry={entry} rank={k + 1} onOpen={() => onOpen(entry.id)} onPlay={() => onPlay(entry.id)} />
        ))}
      </Card>
    </section>
  )
}

interface FavoriteGameRowProps {
  entry: GameEntry
  rank: number
  onOpen: () => void
  onPlay: () => void
}

function FavoriteGameRow({ entry: { id, rating, players, seats, minutes }, rank, onOpen, onPlay }: FavoriteGameRowProps) {
  const t = useT()
  const num = useNum()
  const digits = useDigits()
  const count = useCount()
  const name = t(GAME_NAME_KEYS[id])
  return (
    <ListRow
      title={name}
      lead={
        <span className="flex items-center gap-2.5">
          <b className="h2 w-4 text-center text-ink-faint tabular-nums">{num(rank)}</b>
          <GameArt game={id} size="sm" className="size-13 rounded-[17px]" />
        </span>
      }
      hint={
        // Facts without enough room are hidden completely, because a truncated number would be wrong.
        <span className="flex h-[1lh] flex-wrap items-center gap-x-1 overflow-hidden">
          {rating ? (
            <>
              <span className="flex items-center gap-1">
                <Star aria-hidden="true" size={11} className="fill-gold-metal text-gold-metal" />
                {digits(rating.avg)}
              </span>
              <span>({num(rating.count)})</span>
            </>
          ) : (
            <span>{t('game.players', { n: count(players ?? 0) })}</span>
          )}
          <span>· {t('games.seats', { n: num(seats) })}</span>
          <span>· {t('games.minutes', { n: num(minutes[0]) })}</span>
        </span>
      }
      trailing={
        <Button
          variant="tonal"
          size="sm"
          className="px-2.5"
          aria-label={`${t('games.play')}: ${name}`}
          onClick={() => {
            haptic('medium')
            onPlay()
          }}
        >
          {t('games.play')}
        </Button>
      }
      onClick={onOpen}
    />
  )
}
