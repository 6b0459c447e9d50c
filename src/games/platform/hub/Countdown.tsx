import { useLocale, useT } from '#/core/i18n/hooks'
import { clockDigits } from '#/core/text/durations'
import { MINUTE } from '#/lib/time'
import { cn } from '#/ui/kit/cn'
import { splitCountdown } from '../splitCountdown'

/** The remaining time of a match. `calm`: not red in the last minute. */
export function Countdown({ left, calm = false }: { left: number; calm?: boolean }) {
  const t = useT()
  const locale = useLocale()
  const { big, small, unit } = splitCountdown(left)
  return (
    <span className="grid justify-items-center">
      <b dir="ltr" className={cn('h3 tabular-nums', left < MINUTE && !calm ? 'text-danger' : 'text-brand')}>
        {clockDigits([big, small], locale, true)}
      </b>
      <span className="tiny text-ink-muted">{t(unit === 'hm' ? 'game.active.left.h' : 'game.active.left')}</span>
    </span>
  )
}
