import type { ComponentProps, ReactNode } from 'react'
import { useNum } from '#/core/i18n/hooks'
import { cn } from '../cn'
import { Count } from '../text/Count'
import { PlainButton } from './PlainButton'

interface HeaderButtonProps extends Omit<ComponentProps<'button'>, 'type' | 'aria-label'> {
  label: string
  icon?: ReactNode
  /** A number in a badge, such as unread items. */
  count?: number
  /** A circle instead of a rounded square. */
  round?: boolean
}

/** A translucent button beside a tab's name. With `children`, it is as wide as these. */
export function HeaderButton({ label, icon, count = 0, round = false, className, children, ...rest }: HeaderButtonProps) {
  const num = useNum()
  return (
    <PlainButton
      {...rest}
      feel="select"
      aria-label={label}
      aria-description={count > 0 ? num(count) : undefined}
      className={cn(
        'glass small relative inline-flex soft:min-h-11 soft:min-w-11 items-center justify-center gap-1.5 font-bold transition-transform duration-150 ease-kv active:scale-95',
        round || children ? 'rounded-full' : 'rounded-[15px]',
        children && 'px-3',
        className,
      )}
    >
      {icon}
      {children && <span className="truncate">{children}</span>}
      {/* The button is 8 px below the edge of the screen, which would cut off a count in larger letters. */}
      <Count value={count} className="top-[max(6px-0.67lh,-7px)] -start-1.5 absolute" />
    </PlainButton>
  )
}
