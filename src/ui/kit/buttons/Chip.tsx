/*
 * Renders a pill-shaped button that is on or off. The caller owns that state: the chip shows
 * `active`, and a press only vibrates and calls the passed `onClick`.
 */
import type { ComponentProps, ReactNode } from 'react'
import { cn } from '../cn'
import { TONES, type Tone } from '../tones'
import { PlainButton } from './PlainButton'

interface ChipProps extends Omit<ComponentProps<'button'>, 'type'> {
  active?: boolean
  icon?: ReactNode
  /** The colour of a chosen chip. */
  tone?: Tone
}

/**
 * With the role `tab`, `active` becomes `aria-selected`, because `aria-pressed` doesn't apply to
 * tabs. `tone` has no effect until the chip is active.
 */
export function Chip({ active = false, icon, tone = 'brand', className, children, ...rest }: ChipProps) {
  return (
    <PlainButton
      {...rest}
      feel="select"
      {...(rest.role === 'tab' ? { 'aria-selected': active } : { 'aria-pressed': active })}
      className={cn(
        'hit soft:small inline-flex min-h-9 max-w-full shrink-0 items-center gap-1.5 rounded-full soft:px-3.5 soft:font-medium transition duration-200 ease-kv active:scale-95 disabled:pointer-events-none disabled:opacity-45',
        !active && 'soft:inset-ring soft:inset-ring-line soft:bg-fill soft:text-ink-muted soft:shadow-fill',
        active && `${TONES[tone]} soft:edge-active soft:bg-tone-soft soft:text-tone`,
        className,
      )}
    >
      {icon}
      {children}
    </PlainButton>
  )
}
