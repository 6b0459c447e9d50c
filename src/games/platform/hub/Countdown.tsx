import { localizeDigits } from '#/ui/i18n/format'
import { useLocale, useT } from '#/ui/i18n/hooks'
import { cn } from '#/ui/kit/cn'
import { splitCountdown } from '../splitCountdown'

const URGENT_MS = 60_000
const two = (value: number) => String(value).padStart(2, '0')

/** How long a match still waits. `calm`: also in its last minute. */
export function Countdown({ left, calm = false }: { left: number; calm?: boolean }) {
  const t = useT()
  const locale = useLocale()
  const { big, small, unit } = splitCountdown(left)
  return (
    <span className="grid justify-items-center">
      <b dir="ltr" className={cn('h3 tabular-nums', left < URGENT_MS && !calm ? 'text-danger' : 'text-brand')}>
        {localizeDigits(`${two(big)}:${two(small)}`, locale)}
      </b>
      <span className="tiny text-ink-muted">{t(unit === 'hm' ? 'game.active.left.h' : 'game.active.left')}</span>
    </span>
  )
}
