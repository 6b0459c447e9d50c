import { type ReactNode, useId } from 'react'
import { Card } from '../Card'
import { cn } from '../cn'
import './ListRow.css'

interface ListGroupProps {
  title?: ReactNode
  /** Shown beside the title, at the end of the line. */
  action?: ReactNode
  /** Shown below the card, for information about the whole group. */
  hint?: ReactNode
  /** Lets `?focus=` scroll to the card. */
  id?: string
  /** Classes of the card. */
  className?: string
  children: ReactNode
}

/** Related rows on one card. */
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
