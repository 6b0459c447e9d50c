import { useT } from '#/core/i18n/hooks'
import { GAME_CATALOGUE, type GAME_NAME_KEYS, type GameId } from '#/games/platform/gameCatalogue'
import { GameArt } from '#/games/platform/hub/GameArt'
import { Chip } from '#/ui/kit/buttons/Chip'
import { Scroller } from '#/ui/kit/scrolling/Scroller'

/** A notification may open a game whose chip is outside the visible part of the strip. */
const scrollIntoSight = (chip: HTMLElement | null) => chip?.scrollIntoView({ block: 'nearest', inline: 'center' })

interface GameChipsProps {
  game: string
  names: typeof GAME_NAME_KEYS
  onChoose: (game: GameId) => void
  /** Extends the strip to the edges of its container. */
  className: string
}

/** Selects the game whose leaderboard is shown. */
export function GameChips({ game, names, onChoose, className }: GameChipsProps) {
  const t = useT()
  return (
    <Scroller className={`flex gap-2 ${className}`}>
      {GAME_CATALOGUE.map(({ id }) => (
        <Chip
          key={id}
          ref={id === game ? scrollIntoSight : undefined}
          active={id === game}
          icon={<GameArt game={id} size="sm" />}
          onClick={() => onChoose(id)}
        >
          {t(names[id])}
        </Chip>
      ))}
    </Scroller>
  )
}
