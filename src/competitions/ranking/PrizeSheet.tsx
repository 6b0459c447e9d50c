import { useNum, useT } from '#/core/i18n/hooks'
import { Card } from '#/ui/kit/Card'
import { CoinArt } from '#/ui/kit/currency/CurrencyArt'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import type { PrizeTable } from '../rankingBoard'
import { PrizeLine } from './PrizeParts'

interface PrizeSheetProps {
  prizes: PrizeTable
  open: boolean
  onClose: () => void
}

/** The prizes of all ranks in a period. */
export function PrizeSheet({ prizes: { bands, tail }, open, onClose }: PrizeSheetProps) {
  const t = useT()
  const num = useNum()
  return (
    <Sheet open={open} onClose={onClose} title={t('rank.prize')} tone="grouped">
      <Card className="divide-y divide-line">
        {bands.map((band) => (
          <div key={band.from} className="flex min-h-13 items-center justify-between gap-4 px-4 py-2.5">
            <span className="h3 shrink-0">
              {band.from === band.to
                ? t('rank.prize.rank', { rank: num(band.from) })
                : t('rank.prize.range', { from: num(band.from), to: num(band.to) })}
            </span>
            <PrizeLine prize={band} className="justify-end" />
          </div>
        ))}
        {tail.coins > 0 && (
          <div className="flex min-h-13 items-center justify-between gap-4 px-4 py-2.5">
            <span className="min-w-0">
              <span className="h3 block">{t('rank.prize.rest')}</span>
              <span className="tiny block text-ink-muted">{t('rank.prize.rest.sub', { n: num(tail.minPlayed) })}</span>
            </span>
            <span className="small inline-flex shrink-0 items-center gap-1.5 tabular-nums">
              <CoinArt size={18} />
              {t('rank.prize.c', { n: num(tail.coins) })}
            </span>
          </div>
        )}
      </Card>
      <p className="small px-1 pt-3 text-ink-muted">{t('rank.prize.note')}</p>
      <p className="small px-1 pt-2 text-ink-muted">{t('rank.prize.count')}</p>
    </Sheet>
  )
}
