/*
 * Draws a pill-shaped button with the picture of a currency, its balance and a plus badge. The
 * badge and its icon are scaled from the size of the picture.
 */
import { Plus } from 'lucide-react'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { CoinArt, DiamondArt } from '#/ui/kit/currency/CurrencyArt'

interface CurrencyChipProps {
  currency: 'coin' | 'gem'
  /**
   * Goes into `aria-label`, which replaces the visible content as the button's name: a screen
   * reader says the balance only if it is in here.
   */
  label: string
  /** The formatted balance. */
  value: string
  /** The size of the picture, in px. */
  size?: number
  onClick?: () => void
  className?: string
}

/** A balance. A tap shows how to get more. */
export function CurrencyChip({ currency, label, value, size = 16, onClick, className }: CurrencyChipProps) {
  const Art = currency === 'gem' ? DiamondArt : CoinArt
  // Never below 14 px: a picture of 16 gives round(14.4) = 14, one of 24 gives 22.
  const plus = Math.max(14, Math.round(size * 0.9))
  return (
    <PlainButton
      aria-label={label}
      className={cn(
        'hit inline-flex soft:h-8 items-center gap-1.5 rounded-full soft:bg-surface px-1.5 soft:shadow-elev-1 transition-transform duration-150 active:scale-90',
        className,
      )}
      feel="select"
      onClick={() => onClick?.()}
    >
      <Art size={size} />
      <span className="tiny font-bold tabular-nums">{value}</span>
      <span className="grid place-items-center rounded-full bg-brand text-on-brand" style={{ width: plus, height: plus }}>
        <Plus size={Math.round(plus * 0.7)} strokeWidth={3} aria-hidden="true" />
      </span>
    </PlainButton>
  )
}
