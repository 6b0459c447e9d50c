import type { ReactNode } from 'react'
import { cn } from './cn'

/** The box of everything that is written in: lit while one writes, red when it is wrong. */
export const FIELD =
  'group w-full soft:rounded-field border-[1.5px] border-line-strong soft:bg-fill soft:text-start soft:text-ink ring-brand/15 transition duration-200 ease-kv focus-within:border-brand focus-within:ring-4 has-disabled:opacity-45 data-wrong:border-danger data-wrong:ring-danger/15'

interface FieldProps {
  label?: string
  error?: string
  hint?: string
  /** Id of what the label belongs to. */
  field: string
  /** Id of the line below. */
  note?: string
  /** At the end of the line below. */
  count?: ReactNode
  children: ReactNode
}

/** A field between its label and what there is to say about it. */
export const Field = ({ label, error, hint, field, note, count, children }: FieldProps) => (
  <div className="flex w-full flex-col gap-1.5">
    {label && (
      <label htmlFor={field} className="small text-ink-muted">
        {label}
      </label>
    )}
    {children}
    {(note || count) && (
      <span className="tiny flex gap-3 px-1">
        <span id={note} className={cn('flex-1', error ? 'text-danger' : 'text-ink-faint')}>
          {error || hint}
        </span>
        {count}
      </span>
    )}
  </div>
)
