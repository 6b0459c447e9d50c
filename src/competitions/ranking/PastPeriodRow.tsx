import { useNum, useT } from '#/core/i18n/hooks'
import { PLACE_CUPS } from '#/rewards/competitionArt'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { Badge } from '#/ui/kit/text/Badge'
import { PrizeChip } from './PrizeParts'
import type { PastPeriod } from './pastPeriods'
import './ranking.css'

interface PastPeriodRowProps {
  past: PastPeriod
  first: boolean
  last: boolean
  label: string
  /** Whether a link leads to this period. It is scrolled into view. */
  meant: boolean
}

const scrollIntoSight = (row: HTMLElement | null) => row?.scrollIntoView({ block: 'center' })

/** A past period in the timeline: the winner, and the user's own result. */
export function PastPeriodRow({ past, first, last, label, meant }: PastPeriodRowProps) {
  const t = useT()
  const { podium, me, prize } = past
  return (
    <li
      ref={meant ? scrollIntoSight : undefined}
      aria-current={meant || undefined}
      className="rank-past"
      data-first={first || undefined}
      data-last={last || undefined}
    >
      <span aria-hidden="true" className="rank-past-mark" data-is={prize ? 'prize' : me.known ? 'known' : 'unknown'} />
      <article className="rank-past-card" data-won={!!prize || undefined}>
        <header className="flex items-center gap-2">
          <h3 className="h3 min-w-0 flex-1 truncate">{label}</h3>
          {me.rank === 1 && (
            <Badge tone="gold" icon={<img src={PLACE_CUPS[0]} alt="" width={16} height={16} />}>
              {t('rank.hist.champion')}
            </Badge>
          )}
        </header>
        {podium.length > 0 && (
          <ol className="grid grid-cols-3 gap-2 py-1.5">
            {podium.map(({ person }, k) => (
              <li key={person.id} className="flex min-w-0 items-center gap-1.5">
                <span className="relative shrink-0">
                  <PersonAvatar person={person} size="xs" />
                  <img src={PLACE_CUPS[k]} alt={t(`rank.place.${(k + 1) as 1 | 2 | 3}`)} width={14} height={14} className="rank-past-cup" />
                </span>
                <PersonName person={person} seal={false} className="tiny min-w-0" />
              </li>
            ))}
          </ol>
        )}
        <OwnLine past={past} />
      </article>
    </li>
  )
}

function OwnLine({ past: { me, prize, pending } }: { past: PastPeriod }) {
  const t = useT()
  const num = useNum()
  if (!me.known) return <p className="small text-ink-faint">{t('rank.hist.unknown')}</p>
  if (me.rank === null && me.played === 0) return <p className="small text-ink-muted">{t('rank.hist.idle')}</p>
  return (
    <p className="small flex flex-wrap items-center gap-x-1.5">
      {me.rank !== null && (
        <>
          <b>{t('rank.hist.you', { rank: num(me.rank) })}</b>
          {me.wins !== null && <span aria-hidden="true">·</span>}
        </>
      )}
      {me.wins !== null && <span className="text-ink-muted">{t('rank.wins', { n: num(me.wins) })}</span>}
      <span className="flex-1" />
      {!prize && <span className="text-ink-muted">{t('rank.hist.nopaid')}</span>}
      {prize && pending && <Badge tone="warning">{t('rank.hist.judging')}</Badge>}
      {prize && !pending && <PrizeChip prize={prize} className="font-bold" />}
    </p>
  )
}
