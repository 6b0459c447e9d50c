import type { ComponentProps, ReactNode } from 'react'
import { haptic } from '#/core/device/haptics'
import { cn } from './cn'
import { Spinner } from './Spinner'

const VARIANTS = {
  primary:
    'bg-brand bg-sheen text-on-brand shadow-glow-brand inset-shadow-lit hover:bg-brand-strong disabled:bg-surface-3 disabled:bg-none disabled:text-ink-faint disabled:shadow-none disabled:inset-shadow-none disabled:inset-ring disabled:inset-ring-line',
  gold: 'bg-gold-fill font-bold text-on-gold shadow-glow-gold inset-shadow-lit disabled:opacity-45 disabled:shadow-none',
  secondary: 'bg-surface-2 text-ink inset-ring inset-ring-line hover:bg-surface-3 disabled:opacity-45',
  ghost: 'text-ink-muted hover:bg-surface-2 hover:text-ink disabled:opacity-45',
  danger: 'bg-danger-soft text-danger hover:brightness-95 disabled:opacity-45',
  ink: 'bg-ink text-surface hover:opacity-90 disabled:opacity-45',
  tonal: 'bg-brand-soft text-brand hover:brightness-95 disabled:opacity-45',
} as const

const SIZES = {
  sm: { look: 'soft:small soft:h-9 gap-1.5 soft:rounded-[10px] soft:px-3.5 font-medium', spinner: 13 },
  md: { look: 'soft:h3 soft:h-11 gap-2 soft:rounded-field soft:px-5', spinner: 15 },
  lg: { look: 'soft:h2 soft:h-13 gap-2 soft:rounded-field soft:px-6', spinner: 15 },
} as const

interface ButtonProps extends Omit<ComponentProps<'button'>, 'type'> {
  variant?: keyof typeof VARIANTS
  size?: keyof typeof SIZES
  /** A spinner stands in for the icon, and taps do nothing. */
  loading?: boolean
  /** As wide as there is room. */
  block?: boolean
  icon?: ReactNode
  trailing?: ReactNode
}

export function Button({
  variant = 'secondary',
  size = 'md',
  loading = false,
  block = false,
  icon,
  trailing,
  disabled,
  className,
  children,
  onPointerDown,
  ...rest
}: ButtonProps) {
  const { look, spinner } = SIZES[size]
  return (
    <button
      {...rest}
      type="button"
      disabled={disabled || loading}
      aria-busy={loading || undefined}
      className={cn(
        // A label that is too long takes two lines, which fit.
        'hit inline-flex soft:max-w-full shrink-0 select-none items-center justify-center text-balance leading-tight transition duration-200 ease-kv active:scale-[0.98] disabled:pointer-events-none',
        VARIANTS[variant],
        look,
        block && 'w-full',
        className,
      )}
      onPointerDown={(event) => {
        haptic('select')
        onPointerDown?.(event)
      }}
    >
      {loading ? <Spinner size={spinner} /> : icon}
      {children}
      {trailing}
    </button>
  )
}
