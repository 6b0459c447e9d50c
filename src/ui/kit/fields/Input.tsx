import { X } from 'lucide-react'
import { type ComponentProps, type ReactNode, useId } from 'react'
import { useT } from '#/core/i18n/hooks'
import { languageOf } from '#/core/text/langAndDir'
import { IconButton } from '../buttons/IconButton'
import { cn } from '../cn'
import { FIELD, Field } from './Field'
import { isEnter } from './isEnter'

interface InputProps extends ComponentProps<'input'> {
  label?: string
  error?: string
  hint?: string
  /** Marks the field as invalid if its error is shown elsewhere. */
  invalid?: boolean
  icon?: ReactNode
  /** Short content at the end, such as a unit or a button. */
  suffix?: ReactNode
  /** Shows a button to clear the field while it contains text. */
  onClear?: () => void
  /** For addresses, numbers and codes, which are left-to-right in every language. */
  ltr?: boolean
  /** Classes of the field's box. The input inherits its text styles. */
  className?: string
}

export function Input({ label, error, hint, invalid, icon, suffix, onClear, ltr, id, className, ...rest }: InputProps) {
  const t = useT()
  const generatedId = useId()
  const field = id ?? rest.name ?? generatedId
  const wrong = invalid || !!error
  const note = error || hint ? `${generatedId}note` : undefined
  return (
    <Field label={label} error={error} hint={hint} field={field} note={note}>
      <span
        // A text in front of an address belongs to it and has the same direction.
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
          // In a form, Enter sends it. Elsewhere it closes the phone's keyboard.
          onKeyDown={(event) => isEnter(event) && !event.currentTarget.form && event.currentTarget.blur()}
          {...rest}
          id={field}
          className={cn(
            'min-w-0 flex-1 self-stretch bg-transparent [text-align:inherit] outline-none placeholder:text-ink-faint',
            // A Persian placeholder starts on the right; an example, such as an address, where the user's own text will start.
            ltr && languageOf(rest.placeholder ?? '') === 'fa' && 'placeholder:text-end',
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
