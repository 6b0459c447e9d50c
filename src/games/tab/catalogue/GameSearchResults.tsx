import { Lightbulb } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import type { GameEntry } from '#/games/platform/gameCatalogue'
import { NothingFound } from '#/ui/kit/pictures/drawings'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { SHELF_LABELS } from '../gameShelves'
import type { NextGame } from '../upcoming/nextGamesStore'
import { findGames, fitsQuery, GAME_NAMES } from './catalogue'
import { ComingGameCard, NardCard, ShelfGameCard } from './ShelfCard'

interface GameSearchResultsProps {
  query: string
  entries: readonly GameEntry[]
  soon: readonly NextGame[]
  onOpen: (game: GameEntry['id']) => void
  onNard: () => void
  onSoon: () => void
}

export function GameSearchResults({ query, entries, soon, onOpen, onNard, onSoon }: GameSearchResultsProps) {
  const t = useT()
  const found = findGames(query, entries, soon, t)
  const findsNard = fitsQuery(query, ...GAME_NAMES.nard, 'nard', t(SHELF_LABELS.board))
  if (!found.games.length && !found.soon.length && !findsNard)
    return (
      <EmptyState
        drawing={<NothingFound />}
        title={t('games.search.none')}
        text={t('games.search.none.sub')}
        action={{ label: t('games.search.propose'), icon: <Lightbulb size={18} />, onPress: onSoon }}
      />
    )
  return (
    <div className="grid grid-cols-3 gap-x-2.5 gap-y-4">
      {found.games.map((entry) => (
        <ShelfGameCard key={entry.id} entry={entry} wide onOpen={() => onOpen(entry.id)} />
      ))}
      {findsNard && <NardCard wide onOpen={onNard} />}
      {found.soon.map((game) => (
        <ComingGameCard key={game.id} game={game} wide onOpen={onSoon} />
      ))}
    </div>
  )
}
