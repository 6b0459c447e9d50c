import { useNum, useT } from '#/core/i18n/hooks'
import { cn } from '#/ui/kit/cn'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'

const CHIP = 'h2 inline-flex h-11 items-center gap-2 rounded-full px-4'

/** The user's coins and XP from a match, for a result in a sheet. `EndScreen` has cards for it. */
export function EarnedChips({ coins, xp }: { coins?: number | null; xp?: number | null }) {
  const t = useT()
  const num = useNum()
  if (!coins && !xp) return null
  return (
    <div className="flex justify-center gap-2.5">
      {!!coins && (
        <span className={cn(CHIP, 'bg-gold-soft text-gold')}>
          <CurrencySum currency="coin" value={coins} size={20} plus />
        </span>
      )}
      {!!xp && (
        <span className={cn(CHIP, 'bg-brand-soft text-brand')}>
          <span dir="ltr">+{num(xp)}</span>
          <span className="small font-medium">{t('level.xp')}</span>
        </span>
      )}
    </div>
  )
}
