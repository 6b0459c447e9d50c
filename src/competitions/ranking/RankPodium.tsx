import { useLocale, useNum, useT } from '#/core/i18n/hooks'
import { DIR } from '#/core/i18n/locale'
import type { Person } from '#/people/person'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import type { RankStanding } from '../rankingBoard'
import { podiumOrder } from '../widgets/podiumOrder'
import { HonourFrame } from './HonourFrame'
import { RankMoveTag } from './RankMoveTag'
import { rankMove } from './rankMove'
import './ranking.css'

const LOWEST_PX = 18
const GROWS_PX = 54

interface RankPodiumProps {
  /** Up to three, the best first. */
  top: readonly RankStanding[]
  /** Wins of the first, which scale the height of the steps. */
  lead: number
  onOpen: (person: Person) => void
}

/** The best three on a podium, whose steps are as high as their wins. */
export function RankPodium({ top, lead, onOpen }: RankPodiumProps) {
  const t = useT()
  const num = useNum()
  const locale = useLocale()
  return (
    <ol dir="ltr" className="rank-podium">
      {podiumOrder(top).map(({ item: { person, wins, prev }, place }) => (
        <li key={person.id} data-place={place} dir={DIR[locale]}>
          <PlainButton className="flex w-full min-w-0 flex-col items-center" onClick={() => onOpen(person)}>
            <HonourFrame place={place} size={place === 1 ? 64 : 44}>
              <PersonAvatar person={person} size={place === 1 ? 'lg' : 'md'} presence eager />
            </HonourFrame>
            <PersonName person={person} className="h3 mt-1 px-1" />
            <span className="mb-2 flex items-center gap-1.5">
              <span className="rank-place tiny font-bold">{t(`rank.place.${place}`)}</span>
              <RankMoveTag compact move={wins > 0 ? rankMove(place, prev) : null} />
            </span>
            <span className="rank-step" style={{ height: LOWEST_PX + (lead > 0 ? Math.round((wins / lead) * GROWS_PX) : 0) }}>
              <span className="tiny truncate px-1 font-bold tabular-nums">{t('rank.wins', { n: num(wins) })}</span>
            </span>
          </PlainButton>
        </li>
      ))}
    </ol>
  )
}
