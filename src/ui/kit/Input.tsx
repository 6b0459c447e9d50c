import { type ComponentProps, useId } from 'react'
import { cn } from './cn'

interface InputProps extends ComponentProps<'input'> {
  label?: string
  error?: string
  hint?: string
}

export function Input({ label, error, hint, id, className, ...rest }: InputProps) {
  const own = useId()
  const field = id ?? rest.name ?? own
  const note = error || hint
  return (
    <div className="flex w-full flex-col gap-1.5">
      {label && (
        <label htmlFor={field} className="small text-ink-muted">
          {label}
        </label>
      )}
      <input
        aria-invalid={error ? true : undefined}
        aria-describedby={note ? `${own}note` : undefined}
        {...rest}
        id={field}
        className={cn(
          'soft:h-12 w-full soft:rounded-field border-[1.5px] soft:bg-surface-2 soft:px-4 text-ink outline-none transition duration-200 ease-kv placeholder:text-ink-faint focus:ring-4 disabled:opacity-45',
          error ? 'border-danger ring-danger/15' : 'border-line ring-brand/15 focus:border-brand',
          className,
        )}
      />
      {note && (
        <span id={`${own}note`} className={cn('tiny', error ? 'text-danger' : 'text-ink-faint')}>
          {note}
        </span>
      )}
    </div>
  )
}
