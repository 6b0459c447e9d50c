/*
 * Renders a button with a label, an optional icon and trailing content, adding looks, a loading
 * state and a vibration to PlainButton. The variant picks a default tone and a list of classes;
 * the size picks measures and the spinner's size. The tone's class sits on the same element as the
 * look, whose `tone` colours depend on it. The caller's other props are spread first, so those set
 * here win.
 */
import type { ComponentProps, ReactNode } from 'react'
import { haptic } from '#/core/device/haptics'
import { cn } from '../cn'
import { Spinner } from '../screens/Spinner'
import { TONES, type Tone } from '../tones'
import { PlainButton } from './PlainButton'

/**
 * Shared by `primary` and `gold`, which differ in default tone, hover and disabled look.
 */
const LOUD = 'soft:bg-tone-fill soft:text-on-tone soft:inset-shadow-lit soft:shadow-glow-tone'
/**
 * `danger` and `tonal` use nothing else, so with the same `tone` they look alike.
 */
const CALM = 'soft:bg-tone-soft soft:text-tone hover:soft:brightness-95 disabled:soft:opacity-45'

/** Each variant with its default tone. */
const VARIANTS = {
  primary: [
    'brand',
    `${LOUD} hover:soft:bg-tone-strong disabled:soft:inset-ring disabled:soft:inset-ring-line disabled:soft:inset-shadow-none disabled:soft:bg-surface-3 disabled:soft:bg-none disabled:soft:text-ink-faint disabled:soft:shadow-none`,
  ],
  gold: ['gold', `${LOUD} disabled:soft:opacity-45 disabled:soft:shadow-none`],
  secondary: [
    'neutral',
    'soft:inset-ring soft:inset-ring-line soft:bg-fill soft:text-ink soft:shadow-fill hover:soft:bg-surface-3 disabled:soft:opacity-45',
  ],
  ghost: ['neutral', 'soft:text-ink-muted hover:soft:bg-fill hover:soft:text-ink disabled:soft:opacity-45'],
  danger: ['danger', CALM],
  ink: ['neutral', 'soft:bg-ink soft:text-surface hover:soft:opacity-90 disabled:soft:opacity-45'],
  tonal: ['brand', CALM],
} as const satisfies Record<string, readonly [Tone, string]>

/**
 * Heights are minimums, so larger text can make the button grow.
 */
const SIZES = {
  sm: { look: 'soft:small min-h-9 gap-1.5 soft:rounded-[10px] soft:px-3.5 soft:font-medium', spinner: 13 },
  md: { look: 'soft:h3 min-h-11 gap-2 soft:rounded-field soft:px-5', spinner: 15 },
  lg: { look: 'soft:h2 min-h-13 gap-2 soft:rounded-field soft:px-6', spinner: 15 },
} as const

interface ButtonProps extends Omit<ComponentProps<'button'>, 'type'> {
  /** How prominent the button is. Use `primary` or `gold` only once per screen. */
  variant?: keyof typeof VARIANTS
  /** The colour for `primary` and `tonal`. */
  tone?: Tone
  size?: keyof typeof SIZES
  /** Shows a spinner instead of the icon and ignores taps. */
  loading?: boolean
  /** Fills the available width. */
  block?: boolean
  icon?: ReactNode
  trailing?: ReactNode
}

/**
 * While `loading`, a class stops pointers through `aria-busy`, but the keyboard can still press
 * the button, so `onClick` is removed as well.
 */
export function Button({
  variant = 'secondary',
  tone,
  size = 'md',
  loading = false,
  block = false,
  icon,
  trailing,
  disabled,
  className,
  children,
  onClick,
  onPointerDown,
  ...rest
}: ButtonProps) {
  // A given `tone` replaces this default. It doesn't change the look of `secondary`, `ghost` and
  // `ink`, whose classes name no tone colour.
  const [defaultTone, look] = VARIANTS[variant]
  const { look: measure, spinner } = SIZES[size]
  return (
    <PlainButton
      {...rest}
      disabled={disabled}
      // Not `disabled`, which would change its colours.
      aria-disabled={loading || undefined}
      aria-busy={loading || undefined}
      className={cn(
        TONES[tone ?? defaultTone],
        // A long label wraps to two lines, for which there is enough height.
        'hit inline-flex soft:max-w-full shrink-0 [&>svg]:shrink-0 select-none items-center justify-center soft:py-1 text-balance soft:leading-tight transition duration-200 ease-kv active:scale-[0.98] disabled:pointer-events-none aria-busy:pointer-events-none',
        look,
        measure,
        block && 'w-full',
        className,
      )}
      onClick={loading ? undefined : onClick}
      onPointerDown={(event) => {
        // Vibrates when the finger lands, not at the click as PlainButton's `feel` would, so
        // `feel` isn't passed.
        haptic('select')
        onPointerDown?.(event)
      }}
    >
      {loading ? <Spinner size={spinner} /> : icon}
      {children}
      {trailing}
    </PlainButton>
  )
}
