/*
 * Draws a square button around the icon given as its children, coloured by its tone, with a haptic
 * on each click before the caller's own handler.
 */
import type { ComponentProps } from 'react'
import { haptic } from '#/core/device/haptics'
import { cn } from './cn'

const TONES = {
  default: 'soft:text-ink-muted hover:bg-surface-2 hover:text-ink',
  brand: 'soft:text-brand hover:bg-brand-soft',
  danger: 'soft:text-danger hover:bg-danger-soft',
} as const

/**
 * The children are an icon without words, so the name for screen readers is required as `label`;
 * `aria-label` is left out to keep one way of giving it.
 */
interface IconButtonProps extends Omit<ComponentProps<'button'>, 'type' | 'aria-label'> {
  label: string
  tone?: keyof typeof TONES
}

export function IconButton({ label, tone = 'default', className, onClick, ...rest }: IconButtonProps) {
  return (
    <button
      {...rest}
      type="button"
      aria-label={label}
      className={cn(
        'hit soft:grid soft:size-9 shrink-0 place-items-center soft:rounded-[10px] transition duration-150 ease-kv active:scale-95 disabled:pointer-events-none disabled:opacity-45',
        TONES[tone],
        className,
      )}
      onClick={(event) => {
        haptic('select')
        onClick?.(event)
      }}
    />
  )
}
