import { memo } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import type { Person } from '#/people/person'
import { PLACE_CUPS } from '#/rewards/competitionArt'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import type { RankPrizeBand, RankStanding } from '../rankingBoard'
import { PrizeChip } from './PrizeParts'
import { RankMoveTag } from './RankMoveTag'
import { rankMove } from './rankMove'
import { WinCount } from './WinCount'

interface LeaderRowProps {
  rank: number
  standing: RankStanding
  prize: RankPrizeBand | undefined
  /** Number of past months that this user has won. */
  medals: number
  /** Whether this is the current user. */
  own: boolean
  onOpen: (person: Person) => void
}

/** One row of a leaderboard. Memoised, because a leaderboard can have hundreds. */
export const LeaderRow = memo(function LeaderRow({ rank, standing, prize, medals, own, onOpen }: LeaderRowProps) {
  const t = useT()
  const num = useNum()
  const { person, wins, prev } = standing
  const paid = !!prize && (prize.diamonds > 0 || prize.goldDays > 0)
  return (
    <li className="rank-row">
      <PlainButton
        disabled={own}
        className={cn('relative flex w-full items-center gap-2.5 px-3 py-2 text-start', own && 'tone-brand lit-start')}
        onClick={() => onOpen(person)}
      >
        <span className={cn('rank-number', paid && 'is-paid')}>{num(rank)}</span>
        <PersonAvatar person={person} presence={!own} />
        <span className="flex min-w-0 flex-1 flex-col">
          <PersonName person={person} className="h3">
            {medals > 0 && (
              <span
                role="img"
                aria-label={t('rank.hall.months', { n: num(medals) })}
                className="tiny inline-flex shrink-0 items-center gap-0.5 rounded-full bg-gold-soft px-1.5 font-bold text-gold"
              >
                <img src={PLACE_CUPS[0]} alt="" width={14} height={14} />
                {num(medals)}
              </span>
            )}
          </PersonName>
          <RankMoveTag move={wins > 0 ? rankMove(rank, prev) : null} />
        </span>
        <PrizeChip prize={prize} className="text-ink-muted" />
        <WinCount wins={wins} />
      </PlainButton>
    </li>
  )
})
