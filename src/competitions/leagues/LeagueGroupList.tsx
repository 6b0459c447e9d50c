import { ChevronDown, ChevronUp } from 'lucide-react'
import { Fragment } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import type { LeagueTier } from '#/core/rules/leagues'
import type { Person } from '#/people/person'
import { StandingRow } from '../StandingRow'
import type { LeagueCut, LeagueGroupRow } from './league'

interface LeagueGroupListProps {
  board: readonly LeagueGroupRow[]
  /** The user's index in the list. */
  at: number
  /** Shows only the rows from this index to `to`. */
  from?: number
  to?: number
  tier: LeagueTier
  cut: LeagueCut
  onOpenPerson: (person: Person) => void
}

/** Rows of a group, with the promotion and relegation lines. */
export function LeagueGroupList({ board, at, from = 0, to, tier, cut, onOpenPerson }: LeagueGroupListProps) {
  const t = useT()
  const num = useNum()
  const up = tier === 'legend' ? -1 : cut.promote
  const down = tier === 'bronze' || !cut.relegate ? -1 : cut.size - cut.relegate
  return (
    <ol className="-mx-4 divide-y divide-line border-line border-y">
      {board.slice(from, to).map(({ userId, person, points, played }, k) => {
        const place = from + k
        return (
          <Fragment key={userId}>
            {place === up && (
              <li className="tiny flex items-center justify-center gap-1 bg-success-soft py-1 font-medium text-success">
                <ChevronUp size={14} aria-hidden="true" />
                {t('league.cut.promote', { n: num(cut.promote) })}
              </li>
            )}
            {place === down && (
              <li className="tiny flex items-center justify-center gap-1 bg-danger-soft py-1 font-medium text-danger">
                <ChevronDown size={14} aria-hidden="true" />
                {t('league.cut.relegate')}
              </li>
            )}
            <li>
              <StandingRow
                place={place + 1}
                person={person}
                mine={place === at}
                points={points}
                note={t('cup.board.matches', { n: num(played) })}
                onOpen={onOpenPerson}
              />
            </li>
          </Fragment>
        )
      })}
    </ol>
  )
}
