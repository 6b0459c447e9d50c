import type { ComponentProps, ReactNode } from 'react'
import { cn } from '../cn'
import { TONES, type Tone } from '../tones'
import { PlainButton } from './PlainButton'

const SIZES = { xs: 'soft:size-9', sm: 'soft:size-11.5', md: 'soft:size-14', lg: 'soft:size-16' } as const

const LOOKS = {
  /** Looks raised above the picture's edge. The tone colours the icon. */
  raised: 'soft:bg-surface soft:shadow-raised',
  /** For the main action. Filled with the tone. */
  filled: 'soft:bg-tone-fill soft:text-on-tone soft:inset-shadow-lit soft:shadow-glow-tone',
  /** For use on a photo. The same in both themes. */
  over: 'over-photo',
} as const

interface RoundButtonProps extends Omit<ComponentProps<'button'>, 'type' | 'aria-label'> {
  label: string
  size?: keyof typeof SIZES
  look?: keyof typeof LOOKS
  tone?: Tone
  /** A small mark at the lower corner, such as a lock or a number. */
  mark?: ReactNode
}

/** A round button for actions such as like, pass, gift and undo, with an icon or a picture. */
export function RoundButton({ label, size = 'md', look = 'raised', tone, mark, className, children, ...rest }: RoundButtonProps) {
  return (
    <PlainButton
      {...rest}
      feel="select"
      aria-label={label}
      className={cn(
        TONES[tone ?? 'neutral'],
        'hit grid shrink-0 place-items-center soft:rounded-full transition duration-200 ease-kv active:scale-90 disabled:pointer-events-none disabled:opacity-45',
        look === 'raised' && (tone ? 'soft:text-tone' : 'soft:text-ink'),
        LOOKS[look],
        SIZES[size],
        // White icons need less contrast than text, so this tone can be brighter.
        look === 'filled' && tone === 'love' && 'soft:bg-love-fill',
        className,
      )}
    >
      {children}
      {mark && (
        <span className="-end-1 -bottom-1 absolute grid size-5 place-items-center rounded-full bg-gold-bright text-on-gold ring-2 ring-surface">
          {mark}
        </span>
      )}
    </PlainButton>
  )
}
