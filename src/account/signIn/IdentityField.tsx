import { useEffect, useId, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { isEnter } from '#/ui/kit/fields/isEnter'
import { suggestMailDomain } from './suggestMailDomain'
import './signIn.css'

/** Pause in typing after which a mistyped domain is pointed out. */
const PAUSE_MS = 600

/** Keeps the order of letters inside right-to-left text. */
const leftToRight = (text: string) => `\u2066${text}\u2069`

interface IdentityFieldProps {
  value: string
  error: string | undefined
  onFocus?: () => void
  onChange: (value: string) => void
  onSubmit: () => void
}

export function IdentityField({ value, error, onFocus, onChange, onSubmit }: IdentityFieldProps) {
  const t = useT()
  const id = useId()
  const input = useRef<HTMLInputElement>(null)
  const [settled, setSettled] = useState(value)
  useEffect(() => {
    const timer = setTimeout(setSettled, PAUSE_MS, value)
    return () => clearTimeout(timer)
  }, [value])
  const suggestion = suggestMailDomain(settled)

  function acceptSuggestion(address: string) {
    haptic('select')
    onChange(address)
    setSettled(address)
    input.current?.focus()
  }

  return (
    <div className="flex flex-col">
      <label htmlFor={id} className="small mb-1.5 text-ink-muted">
        {t('auth.email.label')}
      </label>
      <input
        ref={input}
        id={id}
        dir="ltr"
        type="email"
        inputMode="email"
        autoComplete="email"
        enterKeyHint="go"
        placeholder={t('auth.email.placeholder')}
        value={value}
        aria-invalid={!!error}
        aria-describedby={`${id}note`}
        className={cn(
          'identity-box h-13 w-full rounded-field border-2 bg-fill px-4 text-ink outline-none ring-brand-soft transition duration-200 ease-kv placeholder:text-ink-faint',
          error ? 'border-danger' : 'border-line focus:border-brand focus:ring-4',
        )}
        onFocus={onFocus}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={(event) => isEnter(event) && onSubmit()}
      />
      <p id={`${id}note`} role={error ? 'alert' : undefined} className="tiny min-h-4.5 pt-1">
        {error && <span className="text-danger">{error}</span>}
        {!error && suggestion && (
          <PlainButton className="hit font-medium text-brand" onClick={() => acceptSuggestion(suggestion)}>
            {t('auth.email.didYouMean', { x: leftToRight(suggestion) })}
          </PlainButton>
        )}
      </p>
    </div>
  )
}
