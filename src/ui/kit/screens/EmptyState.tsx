import type { ReactNode } from 'react'
import { Rise } from '../animation/Rise'
import { Button } from '../buttons/Button'
import { cn } from '../cn'

interface EmptyStateProps {
  /** One of `drawings`, or another picture of about 220 by 180 px. */
  drawing?: ReactNode
  title: string
  text?: ReactNode
  /** The most useful next step. */
  action?: { label: string; icon?: ReactNode; onPress: () => unknown }
  /** For use in a sheet or a part of a page. */
  small?: boolean
  className?: string
}

/** Shown if there is no content yet, with a hint about what to do. */
export const EmptyState = ({ drawing, title, text, action, small = false, className }: EmptyStateProps) => (
  <Rise className={cn('flex flex-col items-center soft:px-8 soft:py-10 text-center', small && 'py-2', className)}>
    {drawing && (
      <div aria-hidden="true" className={cn(small && '[zoom:0.6] [@media(max-height:700px)]:[zoom:0.4]')}>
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
