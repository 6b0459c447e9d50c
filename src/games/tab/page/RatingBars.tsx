import { useDigits, useNum, useT } from '#/core/i18n/hooks'
import type { RatingSummary } from '#/games/platform/reviews/gameReviews'
import { StarRow } from '#/games/platform/reviews/Stars'
import { Card } from '#/ui/kit/Card'

interface RatingBarsProps {
  avg: number | null
  count: number
  /** Null while unknown. The bars have no numbers then. */
  summary: RatingSummary | null
}

/** The average, and how many users gave each number of stars. */
export function RatingBars({ avg, count, summary }: RatingBarsProps) {
  const t = useT()
  const num = useNum()
  const digits = useDigits()
  return (
    <Card className="flex items-center gap-4 p-4">
      <div className="shrink-0 text-center">
        <b className="block text-[40px] leading-12 tabular-nums">{avg === null ? '–' : digits(avg)}</b>
        <StarRow value={avg ?? 0} />
        <p className="tiny mt-1 text-ink-muted">{t('games.ratings', { n: num(count) })}</p>
      </div>
      <ul aria-hidden={!summary} className="flex min-w-0 flex-1 flex-col gap-1">
        {[5, 4, 3, 2, 1].map((stars) => {
          const given = summary?.bars[stars - 1] ?? 0
          const share = summary?.count ? given / summary.count : 0
          return (
            <li key={stars} aria-label={`${t('games.rate.n', { n: num(stars) })}: ${num(given)}`} className="tiny flex items-center gap-2">
              <span className="w-2.5 text-center text-ink-muted tabular-nums">{num(stars)}</span>
              <span className="h-1.5 flex-1 overflow-hidden rounded-full bg-surface-3">
                <span
                  className="block size-full rounded-full bg-gold-metal transition-transform duration-500 ease-kv"
                  style={{ transform: `translateX(calc(${(share - 1) * 100}% * var(--kv-mirror)))` }}
                />
              </span>
              <span className="w-8 text-end text-ink-muted tabular-nums">{summary && num(given)}</span>
            </li>
          )
        })}
      </ul>
    </Card>
  )
}
