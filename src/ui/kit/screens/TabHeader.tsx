import { type ReactNode, useRef } from 'react'
import { cn } from '../cn'
import { useScrolledPast } from '../scrolling/useScrolledPast'

interface TabHeaderProps {
  title: string
  start?: ReactNode
  end?: ReactNode
  /** Replaces the title when the page has scrolled under the header. */
  folded?: ReactNode
  /** For a header over a map or picture. It never gets a background. */
  over?: boolean
  className?: string
}

/** A tab's title with a short coloured line below it, and buttons on both sides. It stays at the top while the page scrolls. */
export function TabHeader({ title, start, end, folded, over = false, className }: TabHeaderProps) {
  const marker = useRef<HTMLSpanElement>(null)
  const under = useScrolledPast(marker, undefined, !over)
  return (
    <>
      <span ref={marker} aria-hidden="true" className="-mb-px block h-px" />
      <header
        className={cn(
          'soft:sticky top-0 z-20 grid grid-cols-[1fr_auto_1fr] items-center gap-2 px-4 pt-[calc(var(--kv-safe-top)+8px)] pb-2 before:absolute before:inset-0 before:-z-1 before:border-line before:border-b before:bg-surface before:transition-opacity before:duration-200',
          under ? 'before:opacity-100' : 'before:opacity-0',
          className,
        )}
      >
        <div className={cn('flex min-w-0 max-w-full items-center gap-2', over ? '@container' : 'justify-self-start')}>{start}</div>
        {folded && under ? (
          folded
        ) : (
          <h1 className="h1 relative text-center">
            {title}
            <span aria-hidden="true" className="mx-auto block h-1 w-6.5 rounded-full bg-cosmic" />
          </h1>
        )}
        <div className="flex items-center gap-2 justify-self-end">{end}</div>
      </header>
    </>
  )
}
