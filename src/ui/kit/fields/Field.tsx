import type { ReactNode } from 'react'
import { cn } from '../cn'

/** The box of all text fields. Highlighted while focused, red if invalid. */
export const FIELD =
  'group w-full soft:rounded-field border-[1.5px] border-line-strong soft:bg-fill soft:text-start soft:text-ink ring-brand/15 transition duration-200 ease-kv focus-within:border-brand focus-within:ring-4 has-disabled:opacity-45 data-wrong:border-danger data-wrong:ring-danger/15'

interface FieldProps {
  label?: string
  error?: string
  hint?: string
  /** The id of the labelled element. */
  field: string
  /** The id of the line below the field. */
  note?: string
  /** Shown at the end of the line below the field. */
  count?: ReactNode
  children: ReactNode
}

/** A field with its label above, and an error or hint below. */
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
