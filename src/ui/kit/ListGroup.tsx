import { type ReactNode, useId } from 'react'
import { Card } from './Card'
import { cn } from './cn'

interface ListGroupProps {
  title?: ReactNode
  /** Beside the title, at the end. */
  action?: ReactNode
  /** Below the card, for what concerns all of it. */
  hint?: ReactNode
  /** Of the card. */
  className?: string
  children: ReactNode
}

/** Rows that belong together, on one card. */
export function ListGroup({ title, action, hint, className, children }: ListGroupProps) {
  const id = useId()
  return (
    <section aria-labelledby={title ? id : undefined}>
      {(title || action) && (
        <header className="small flex items-center gap-2 px-1 pb-2 text-ink-muted">
          <h2 id={id} className="flex-1 font-bold">
            {title}
          </h2>
          {action}
        </header>
      )}
      <Card className={cn('divide-y divide-line overflow-hidden', className)}>{children}</Card>
      {hint && <p className="tiny px-1 pt-2 text-ink-muted">{hint}</p>}
    </section>
  )
}
