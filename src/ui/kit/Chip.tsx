/*
 * Draws a round toggle button that keeps no state: the caller passes `active` and changes it in
 * its own onClick. The same flag picks the classes and is told to screen readers.
 */
import type { ComponentProps, ReactNode } from 'react'
import { haptic } from '#/core/device/haptics'
import { cn } from './cn'

interface ChipProps extends Omit<ComponentProps<'button'>, 'type'> {
  active?: boolean
  icon?: ReactNode
  /** How it looks when it is chosen. */
  tone?: 'brand' | 'gradient'
}

const ACTIVE = {
  brand: 'edge-active bg-brand-soft text-brand',
  gradient: 'bg-cosmic text-white shadow-elev-1',
} as const

/**
 * `rest` is spread first, so that the type, the pressed state and the click handler set here win
 * over it.
 */
export function Chip({ active = false, icon, tone = 'brand', className, children, onClick, ...rest }: ChipProps) {
  return (
    <button
      {...rest}
      type="button"
      aria-pressed={active}
      className={cn(
        'hit small inline-flex soft:h-9 shrink-0 items-center gap-1.5 whitespace-nowrap rounded-full soft:px-3.5 font-medium transition duration-200 ease-kv active:scale-95 disabled:pointer-events-none disabled:opacity-45',
        active ? ACTIVE[tone] : 'bg-surface text-ink-muted shadow-elev-1',
        className,
      )}
      onClick={(event) => {
        // The haptic comes before the caller's handler, so it doesn't depend on what that handler
        // does.
        haptic('select')
        onClick?.(event)
      }}
    >
      {icon}
      {children}
    </button>
  )
}
