import { Star } from 'lucide-react'
import { useNum, useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'

const STARS = [1, 2, 3, 4, 5] as const

/** An average as stars, from left to right in every language. */
export const StarRow = ({ value, size = 14 }: { value: number; size?: number }) => (
  <span aria-hidden="true" dir="ltr" className="inline-flex gap-0.5">
    {STARS.map((star) => (
      <Star
        key={star}
        size={size}
        className={cn(value >= star - 0.75 ? 'text-gold-metal' : 'text-line-strong', value >= star - 0.25 && 'fill-current')}
      />
    ))}
  </span>
)

interface StarButtonsProps {
  value: number
  size?: number
  disabled?: boolean
  onPick: (stars: number) => void
}

export function StarButtons({ value, size = 30, disabled, onPick }: StarButtonsProps) {
  const t = useT()
  const num = useNum()
  return (
    <span dir="ltr" className="inline-flex max-w-full">
      {STARS.map((star) => (
        <PlainButton
          key={star}
          disabled={disabled}
          aria-label={t('games.rate.n', { n: num(star) })}
          aria-pressed={star === value}
          className={cn(
            'grid size-11 place-items-center transition-transform duration-150 active:scale-85 disabled:opacity-50',
            star <= value ? 'text-gold-metal' : 'text-ink-faint',
          )}
          feel="select"
          onClick={() => onPick(star)}
        >
          <Star size={size} aria-hidden="true" strokeWidth={1.75} className={cn(star <= value && 'fill-current')} />
        </PlainButton>
      ))}
    </span>
  )
}
