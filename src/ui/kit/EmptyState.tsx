import type { ReactNode } from 'react'
import { Button } from './Button'
import { cn } from './cn'
import { Rise } from './Rise'

interface EmptyStateProps {
  /** One of `drawings`, or another picture of some 220 by 180 px. */
  drawing?: ReactNode
  title: string
  text?: ReactNode
  /** The one thing to do now. */
  action?: { label: string; icon?: ReactNode; onPress: () => unknown }
  /** In a sheet, or in a part of a page. */
  small?: boolean
  className?: string
}

/** Stands where there is nothing yet, and says what to do about it. */
export const EmptyState = ({ drawing, title, text, action, small = false, className }: EmptyStateProps) => (
  <Rise className={cn('flex flex-col items-center soft:px-8 soft:py-10 text-center', small && 'py-2', className)}>
    {drawing && (
      <div aria-hidden="true" className={cn(small && '[zoom:0.6]')}>
        {drawing}
      </div>
    )}
    <h2 className={cn(small ? 'h2 mt-3' : 'h1 mt-5', 'first:mt-0')}>{title}</h2>
    {text && <p className="mt-1 max-w-72 text-balance text-ink-muted">{text}</p>}
    {action && (
      <Button variant="primary" size="lg" className="mt-6" icon={action.icon} onClick={action.onPress}>
        {action.label}
      </Button>
    )}
  </Rise>
)
