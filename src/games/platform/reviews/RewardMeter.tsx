import { useNum, useT } from '#/core/i18n/hooks'
import { cn } from '#/ui/kit/cn'
import { CoinArt } from '#/ui/kit/currency/CurrencyArt'
import { Progress } from '#/ui/kit/screens/Progress'

interface RewardMeterProps {
  coins: number
  /** How many letters are needed, and how many there are. */
  min: number
  length: number
}

/** How close a review is to earning its coins. */
export function RewardMeter({ coins, min, length }: RewardMeterProps) {
  const t = useT()
  const num = useNum()
  const met = length >= min
  return (
    <div className="mb-4 flex w-full items-center gap-3 rounded-card bg-gold-soft p-3 text-start">
      <span className={cn('shrink-0 transition-transform duration-300 ease-kv', met && 'scale-115')}>
        <CoinArt size={34} />
      </span>
      <span className="min-w-0 flex-1">
        <b className="small block text-gold-strong">{t(met ? 'games.rate.min.ok' : 'games.rate.coins.sub', { n: num(coins) })}</b>
        <Progress value={Math.min(length, min)} max={Math.max(1, min)} tone="gold" className="mt-1.5" aria-label={t('games.rate.sheet')} />
        {!met && <span className="tiny mt-1 block text-gold">{t('games.rate.min', { n: num(min) })}</span>}
      </span>
    </div>
  )
}
