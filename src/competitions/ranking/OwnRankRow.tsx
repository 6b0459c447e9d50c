import { useMePerson, useMySeal } from '#/account/ownIdentity'
import { useNum, useT } from '#/core/i18n/hooks'
import { MyStyledName } from '#/rewards/style/MyStyledName'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { VerifiedBadge } from '#/ui/identity/VerifiedBadge'
import type { PrizeTable } from '../rankingBoard'
import type { OwnStanding } from './ownStanding'
import { PrizeChip } from './PrizeParts'
import { bandFor, hasPrize, prizeWords } from './prizes'
import { RankMoveTag } from './RankMoveTag'
import { WinCount } from './WinCount'
import './ranking.css'

/** The user's own rank, which stays visible while the list scrolls. */
export function OwnRankRow({ own: { rank, wins, move, next }, prizes }: { own: OwnStanding; prizes: PrizeTable }) {
  const t = useT()
  const num = useNum()
  const me = useMePerson()
  const seal = useMySeal()
  // With few players, a paid rank may be free, but users without a win don't get it.
  const prize = wins > 0 && rank !== null ? bandFor(prizes, rank) : undefined
  return (
    <section aria-label={t('rank.you')} className="rank-own">
      <div className="flex items-center gap-2.5">
        <span className="rank-number is-own">{rank === null ? '–' : num(rank)}</span>
        <PersonAvatar person={me} eager />
        <div className="min-w-0 flex-1">
          <p className="flex items-center gap-1.5">
            <MyStyledName className="h3 truncate">{t('rank.you')}</MyStyledName>
            {seal && <VerifiedBadge kind={seal} size={16} />}
            <RankMoveTag move={move} />
          </p>
          <p className="tiny truncate text-ink-muted">
            {next ? t('rank.toNext', { n: num(next.wins), rank: num(next.rank) }) : t(wins > 0 ? 'rank.leading' : 'rank.empty.sub')}
          </p>
        </div>
        <WinCount wins={wins} />
      </div>
      {hasPrize(prize) && (
        <p className="tiny mt-2 flex items-center gap-2 border-line border-t pt-2">
          <PrizeChip prize={prize} size={18} className="shrink-0" />
          <span className="min-w-0 flex-1 text-balance text-ink-muted">
            {t('rank.prize.you')}: {prizeWords(prize, t, num)}
          </span>
        </p>
      )}
    </section>
  )
}
