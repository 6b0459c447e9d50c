import { useServerNow } from '#/core/clock/useNow'
import { useT } from '#/core/i18n/hooks'
import { DAY, HOUR, MINUTE, SECOND } from '#/lib/time'
import { SlidingNumber } from '#/ui/kit/animation/SlidingNumber'
import type { RankPeriod } from '../rankingBoard'
import { periodEnd } from './periods'

interface PeriodCountdownProps {
  period: RankPeriod
  /** The end of the period according to the server. */
  endsAt?: number | null
}

/** Remaining time of a leaderboard's period. */
export function PeriodCountdown({ period, endsAt }: PeriodCountdownProps) {
  const t = useT()
  const now = useServerNow(period !== 'all')
  if (period === 'all') return <p className="small text-center text-ink-muted">{t('rank.sub.all')}</p>
  const end = endsAt && endsAt > now ? endsAt : periodEnd(period, now)!
  const msLeft = Math.max(0, end - now)
  const cells = [
    { unit: 'd', value: Math.floor(msLeft / DAY) },
    { unit: 'h', value: Math.floor(msLeft / HOUR) % 24 },
    { unit: 'm', value: Math.floor(msLeft / MINUTE) % 60 },
    { unit: 's', value: Math.floor(msLeft / SECOND) % 60 },
  ] as const
  return (
    <section className="rank-clock" data-urgent={msLeft < HOUR || undefined}>
      <p className="small flex-[1_1_7em] text-ink-muted">{t(msLeft === 0 ? 'rank.clock.over' : `rank.clock.${period}`)}</p>
      <div role="timer" dir="ltr" className="flex gap-1">
        {cells.map(({ unit, value }) => (
          <span key={unit} className="rank-clock-cell" data-lead={unit === 's' || undefined}>
            <b className="h3 flex">
              <SlidingNumber value={Math.floor(value / 10)} group={false} />
              <SlidingNumber value={value % 10} group={false} />
            </b>
            <span className="tiny text-ink-muted">{t(`rank.clock.${unit}`, { n: value })}</span>
          </span>
        ))}
      </div>
    </section>
  )
}
