import { type ReactNode, useId } from 'react'
import { Card } from './Card'
import { cn } from './cn'
import './ListRow.css'

interface ListGroupProps {
  title?: ReactNode
  /** Beside the title, at the end. */
  action?: ReactNode
  /** Below the card, for what concerns all of it. */
  hint?: ReactNode
  /** By which `?focus=` finds the card as a whole. */
  id?: string
  /** Of the card. */
  className?: string
  children: ReactNode
}

/** Rows that belong together, on one card. */
export function ListGroup({ title, action, hint, id, className, children }: ListGroupProps) {
  const heading = useId()
  return (
    <section aria-labelledby={title ? heading : undefined}>
      {(title || action) && (
        <header className="small flex items-center gap-2 px-1 pb-2 text-ink-muted">
          <h2 id={heading} className="flex-1 font-bold">
            {title}
          </h2>
          {action}
        </header>
      )}
      <Card data-row={id} className={cn('kv-focusable divide-y divide-line overflow-hidden', className)}>
        {children}
      </Card>
      {hint && <p className="tiny px-1 pt-2 text-ink-muted">{hint}</p>}
    </section>
  )
}
