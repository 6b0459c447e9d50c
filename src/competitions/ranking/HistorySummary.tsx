import { Medal } from 'lucide-react'
import type { ReactNode } from 'react'
import { useCount, useNum, useT } from '#/core/i18n/hooks'
import { CrownArt } from '#/rewards/CrownArt'
import { PLACE_CUPS } from '#/rewards/competitionArt'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { DiamondArt } from '#/ui/kit/currency/CurrencyArt'
import type { PeriodTally } from './pastPeriods'

interface HistorySummaryProps {
  tally: PeriodTally
  /** Number of periods in the list. */
  total: number
  /** Says that there was no prize in these periods. */
  dry: string
  /** A sentence that says who wins prizes. */
  rule: string
}

/** The user's total prizes. */
export function HistorySummary({ tally: { paid, diamonds, goldDays, best, firsts }, total, dry, rule }: HistorySummaryProps) {
  const t = useT()
  const num = useNum()
  if (paid === 0)
    return (
      <Card className="flex items-center gap-3 px-4 py-3">
        <img src={PLACE_CUPS[1]} alt="" width={40} height={40} className="shrink-0 opacity-60" />
        <span>
          <span className="h3 block">{dry}</span>
          {rule && <span className="small block text-ink-muted">{rule}</span>}
        </span>
      </Card>
    )
  return (
    <Card premium className="flex flex-col gap-3 px-3 py-3.5">
      <p className="h3 flex items-center gap-2 px-1">
        <img src={PLACE_CUPS[0]} alt="" width={30} height={30} className="shrink-0" />
        {t('rank.hist.paid', { n: num(paid), of: num(total) })}
      </p>
      <div className="flex divide-x divide-line">
        <StatCell icon={<DiamondArt size={18} />} value={diamonds} label={t('rank.hist.sum.d', { n: diamonds })} />
        <StatCell icon={<CrownArt size={18} />} value={goldDays} label={t('rank.hist.sum.g', { n: goldDays })} />
        <StatCell icon={<Medal size={16} className="text-brand" />} value={best} label={t('rank.hist.sum.best')} />
        <StatCell
          icon={<img src={PLACE_CUPS[0]} alt="" width={18} height={18} />}
          value={firsts}
          label={t('rank.hist.sum.first', { n: firsts })}
        />
      </div>
    </Card>
  )
}

/** One number. Zero and unknown values are less prominent. */
function StatCell({ icon, value, label }: { icon: ReactNode; value: number | null; label: string }) {
  const count = useCount()
  return (
    <span className={cn('flex min-w-0 flex-1 basis-0 flex-col items-center px-1 text-center', !value && 'opacity-45 grayscale')}>
      <b className="h3 inline-flex items-center gap-1 tabular-nums">
        <span aria-hidden="true">{icon}</span>
        {value === null ? '—' : count(value)}
      </b>
      <span className="tiny max-w-full text-balance text-ink-muted">{label}</span>
    </span>
  )
}
