import { type ComponentProps, useId } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { langAndDir } from '#/core/text/langAndDir'
import { cn } from '../cn'
import { FIELD, Field } from './Field'

interface TextAreaProps extends Omit<ComponentProps<'textarea'>, 'value' | 'defaultValue'> {
  value: string
  label?: string
  error?: string
  hint?: string
  invalid?: boolean
  /** The number of lines of an empty field. It grows up to `maxRows`. */
  rows?: number
  maxRows?: number
  /** For the field's box. The text inherits its text styles. */
  className?: string
}

/**
 * A text field with several lines that grows with its text. With a `maxLength`, it shows the number of characters. With a `minLength`, it
 * says how many are needed, because the button stays disabled until then.
 */
export function TextArea({ label, error, hint: given, invalid, rows = 3, maxRows = 10, id, className, ...rest }: TextAreaProps) {
  const t = useT()
  const num = useNum()
  const generatedId = useId()
  const field = id ?? rest.name ?? generatedId
  const wrong = invalid || !!error
  const length = rest.value.trim().length
  const hint = length > 0 && length < (rest.minLength ?? 0) ? t('common.atLeast', { n: num(rest.minLength!) }) : given
  const note = error || hint ? `${generatedId}note` : undefined
  const { value, maxLength } = rest
  const lines = { minHeight: `calc(${rows}lh + 24px)`, maxHeight: `calc(${maxRows}lh + 24px)` }
  const text = 'wrap-anywhere col-start-1 row-start-1 whitespace-pre-wrap px-4 py-3'
  return (
    <Field
      label={label}
      error={error}
      hint={hint}
      field={field}
      note={note}
      count={
        maxLength && (
          <span aria-hidden="true" dir="ltr" className={cn('tabular-nums', value.length >= maxLength ? 'text-danger' : 'text-ink-faint')}>
            {num(value.length)} / {num(maxLength)}
          </span>
        )
      }
    >
      <span className={cn(FIELD, 'grid soft:leading-[1.9]', className)} data-wrong={wrong || undefined}>
        {/* An invisible copy of the text determines the height. */}
        <span aria-hidden="true" className={cn(text, 'invisible overflow-hidden')} style={lines}>
          {`${value} `}
        </span>
        <textarea
          {...langAndDir(value)}
          aria-invalid={wrong || undefined}
          aria-describedby={note}
          {...rest}
          id={field}
          rows={1}
          className={cn(text, 'scrollbar-none size-full resize-none bg-transparent outline-none placeholder:text-ink-faint')}
        />
      </span>
    </Field>
  )
}
