/*
 * Shows a value as a full-width bar, shifted out of its clipped track by the part that is missing.
 * 30% gives a shift of -70%, multiplied by `--kv-mirror`.
 */
import type { ComponentProps } from 'react'
import { clamp } from '#/lib/clamp'
import { cn } from '../cn'
import { TONES, type Tone } from '../tones'

interface ProgressProps extends ComponentProps<'div'> {
  value: number
  max?: number
  tone?: Tone
}

export function Progress({ value, max = 100, tone = 'brand', className, ...rest }: ProgressProps) {
  // `0 / 0` is `NaN` and becomes 0. Only the drawing is clamped: `aria-valuenow` gets the raw
  // value.
  const percent = clamp((value / max) * 100 || 0, 0, 100)
  return (
    <div
      {...rest}
      role="progressbar"
      aria-valuenow={value}
      aria-valuemin={0}
      aria-valuemax={max}
      className={cn(TONES[tone], 'soft:h-1.5 soft:w-full overflow-hidden rounded-full soft:bg-surface-3', className)}
    >
      {/* Moved instead of resized, because that needs no layout. */}
      <div
        className={cn('h-full rounded-full transition-transform duration-300 ease-kv', tone === 'gold' ? 'bg-tone-fill' : 'bg-tone')}
        style={{ transform: `translateX(calc(${percent - 100}% * var(--kv-mirror)))` }}
      />
    </div>
  )
}
