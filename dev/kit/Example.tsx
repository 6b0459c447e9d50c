import type { ReactNode } from 'react'

/** One component in one or several states. Use its name as the title and describe the states in a few words. */
export function Example({ title, note, children }: { title: string; note?: string; children: ReactNode }) {
  return (
    <section className="flex min-w-0 flex-col gap-3">
      <header dir="ltr" className="flex items-baseline gap-2 text-start">
        <h2 className="h3">{title}</h2>
        {note && <p className="tiny text-ink-muted">{note}</p>}
      </header>
      {children}
    </section>
  )
}

/** Examples side by side, as many as fit. */
export const Row = ({ children }: { children: ReactNode }) => <div className="flex flex-wrap items-center gap-3">{children}</div>
