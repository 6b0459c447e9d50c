import { X } from 'lucide-react'
import { type ComponentProps, type ReactNode, useId } from 'react'
import { useT } from '#/ui/i18n/hooks'
import { cn } from './cn'
import { FIELD, Field } from './Field'
import { IconButton } from './IconButton'

interface InputProps extends ComponentProps<'input'> {
  label?: string
  error?: string
  hint?: string
  /** Marks it wrong where its error stands elsewhere. */
  invalid?: boolean
  icon?: ReactNode
  /** Short, at the end: a unit, a button. */
  suffix?: ReactNode
  /** Shows a cross while there is text. */
  onClear?: () => void
  /** For addresses, numbers and codes: they run from the left in every language. */
  ltr?: boolean
  /** Of the field's box, whose text styles the input takes over. */
  className?: string
}

export function Input({ label, error, hint, invalid, icon, suffix, onClear, ltr, id, className, ...rest }: InputProps) {
  const t = useT()
  const own = useId()
  const field = id ?? rest.name ?? own
  const wrong = invalid || !!error
  const note = error || hint ? `${own}note` : undefined
  return (
    <Field label={label} error={error} hint={hint} field={field} note={note}>
      <span
        // What stands before an address belongs to it.
        dir={ltr && typeof icon === 'string' ? 'ltr' : undefined}
        className={cn(FIELD, 'flex items-center gap-2.5 soft:min-h-12 soft:px-4', className)}
        data-wrong={wrong || undefined}
      >
        {icon && <span className="shrink-0 text-ink-faint group-focus-within:text-brand group-data-wrong:text-danger">{icon}</span>}
        <input
          autoComplete="off"
          aria-invalid={wrong || undefined}
          aria-describedby={note}
          {...(ltr && { dir: 'ltr', autoCapitalize: 'none', spellCheck: false })}
          {...rest}
          id={field}
          className={cn(
            'min-w-0 flex-1 self-stretch bg-transparent [text-align:inherit] outline-none placeholder:text-ink-faint',
            // The placeholder is a sentence of the page's own language.
            ltr && 'placeholder:text-end in-[[dir=ltr]]:placeholder:text-start',
          )}
        />
        {onClear && rest.value && !rest.disabled && (
          <IconButton label={t('common.clear')} className="-me-2 size-8 rounded-full" onClick={onClear}>
            <X size={16} />
          </IconButton>
        )}
        {suffix && <span className="small shrink-0 text-ink-muted">{suffix}</span>}
      </span>
    </Field>
  )
}
