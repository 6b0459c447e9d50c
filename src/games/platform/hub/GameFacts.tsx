import { Clock, Users } from 'lucide-react'
import { useCount, useNum, useT } from '#/core/i18n/hooks'
import { type CatalogueGame, seatsFor } from '../gameCatalogue'

/** How long a game takes, and how many people are playing it now. If that isn't known, shows how many can play. */
export function GameFacts({ game: { id, minutes, players } }: { game: CatalogueGame }) {
  const t = useT()
  const num = useNum()
  const count = useCount()
  return (
    <span className="tiny flex items-center gap-3 text-ink-muted">
      <span className="inline-flex items-center gap-1">
        <Clock aria-hidden="true" size={13} />
        {t('gameInvite.minutes', { a: num(minutes[0]), b: num(minutes[1]) })}
      </span>
      <span className="inline-flex items-center gap-1">
        <Users aria-hidden="true" size={13} />
        {count(players ?? seatsFor(id))}
      </span>
    </span>
  )
}
