/*
 * Renders a square button for an icon, which is passed as children. An icon alone gives screen
 * readers no name, so `label` is required and becomes `aria-label`.
 */
import type { ComponentProps } from 'react'
import { cn } from '../cn'
import { TONES, type Tone } from '../tones'
import { PlainButton } from './PlainButton'

interface IconButtonProps extends Omit<ComponentProps<'button'>, 'type' | 'aria-label'> {
  label: string
  /**
   * `default` means muted ink without a tone class; a tone colours the icon and the hover
   * background.
   */
  tone?: Tone | 'default'
}

export function IconButton({ label, tone = 'default', className, ...rest }: IconButtonProps) {
  return (
    <PlainButton
      {...rest}
      feel="select"
      aria-label={label}
      className={cn(
        'hit soft:grid soft:size-9 shrink-0 place-items-center soft:rounded-[10px] transition duration-150 ease-kv active:scale-95 disabled:pointer-events-none disabled:opacity-45',
        tone === 'default'
          ? 'soft:text-ink-muted hover:soft:bg-fill hover:soft:text-ink'
          : `${TONES[tone]} soft:text-tone hover:soft:bg-tone-soft`,
        className,
      )}
    />
  )
}
