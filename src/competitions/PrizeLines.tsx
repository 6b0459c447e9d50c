import { useNum, useT } from '#/core/i18n/hooks'
import { cn } from '#/ui/kit/cn'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'

export interface PrizeLine {
  from: number
  to: number
  gems: number
  goldDays?: number
}

/** The prizes by rank, one line per band. The first line is golden. */
export function PrizeLines({ lines }: { lines: readonly PrizeLine[] }) {
  const t = useT()
  const num = useNum()
  return (
    <ul className="flex flex-col gap-1.5">
      {lines.map(({ from, to, gems, goldDays = 0 }, k) => (
        <li
          key={from}
          className={cn('flex min-h-11 items-center gap-2 rounded-field px-3.5 py-2', k ? 'bg-fill' : 'bg-gold-soft text-gold-strong')}
        >
          <span className={cn('small min-w-0 flex-1', k ? 'text-ink-muted' : 'font-bold')}>
            {from === to ? t('cup.band.one', { n: num(from) }) : t('cup.band.range', { a: num(from), b: num(to) })}
          </span>
          {goldDays > 0 && <span className="tiny font-bold text-gold">+ {t('league.gold', { n: num(goldDays) })}</span>}
          <span className="h3 inline-flex items-center gap-1 tabular-nums">
            <CurrencySum currency="gem" value={gems} size={18} after />
          </span>
        </li>
      ))}
    </ul>
  )
}
