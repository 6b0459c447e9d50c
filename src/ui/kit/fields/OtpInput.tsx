import { type ClipboardEvent, type SyntheticEvent, useEffect, useEffectEvent, useId, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { localizeDigits } from '#/core/i18n/format'
import { useLocale, useNum, useT } from '#/core/i18n/hooks'
import { foldDigits } from '#/core/text/foldDigits'
import { cn } from '../cn'
import './OtpInput.css'

interface OtpInputProps {
  value: string
  /** Called with ASCII digits, at most `length`. */
  onChange: (value: string) => void
  length?: number
  onComplete?: (value: string) => void
  error?: boolean
  /** Ignores input, but keeps the focus, so that the phone's keyboard stays open. */
  disabled?: boolean
  autoFocus?: boolean
  label?: string
}

/**
 * The boxes are decoration. A single real input covers them, so that the keyboard, pasting and autofill from a text message work. Why not
 * input-otp: Persian digits and composing keyboards would still be handled here.
 */
export function OtpInput({ value, onChange, length = 5, onComplete, error = false, disabled = false, autoFocus, label }: OtpInputProps) {
  const t = useT()
  const num = useNum()
  const locale = useLocale()
  const howMany = useId()
  const input = useRef<HTMLInputElement>(null)
  /**
   * Text that the keyboard is still composing. Some keyboards compose digits like a word, and enter them twice if the field changes
   * meanwhile.
   */
  const [composed, setComposed] = useState<{ text: string; wrong: string } | null>(null)

  const reportComplete = useEffectEvent(() => onComplete?.(value))
  useEffect(() => {
    if (value.length === length) reportComplete()
  }, [value, length])

  useEffect(() => {
    if (!autoFocus) return
    const frame = requestAnimationFrame(() => input.current?.focus())
    return () => cancelAnimationFrame(frame)
  }, [autoFocus])

  /** A complete wrong code is replaced by the digits after it. */
  const wrongCode = error && value.length === length ? value : (composed?.wrong ?? '')
  function digitsOf(text: string, wrong: string): string {
    const digits = foldDigits(text).replace(/\D/g, '')
    return digits.slice(wrong && digits.startsWith(wrong) ? length : 0).slice(0, length)
  }
  function applyDigits(text: string): void {
    if (disabled) return
    const digits = digitsOf(text, wrongCode)
    if (digits.length > value.length) haptic('select')
    onChange(digits)
  }

  /** By default, the browser would cut a pasted "code: 12345" to its first characters. */
  function handlePaste(event: ClipboardEvent<HTMLInputElement>): void {
    event.preventDefault()
    const { selectionStart, selectionEnd } = event.currentTarget
    applyDigits(value.slice(0, selectionStart!) + event.clipboardData.getData('text') + value.slice(selectionEnd!))
  }

  /** A cursor between the digits wouldn't be visible, so typing always continues at the end. */
  function moveCaretToEnd({ currentTarget: field }: SyntheticEvent<HTMLInputElement>): void {
    const { selectionStart, selectionEnd, value } = field
    if (selectionStart === selectionEnd && selectionEnd !== value.length) field.setSelectionRange(value.length, value.length)
  }

  const active = disabled ? -1 : Math.min(value.length, length - 1)
  return (
    <div
      dir="ltr"
      data-wrong={error || undefined}
      className={cn('otp relative mx-auto flex w-fit max-w-full gap-2.5', disabled && 'opacity-45')}
    >
      {Array.from({ length }, (_, place) => {
        const digit = value[place]
        return (
          <span
            // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the box
            key={place}
            aria-hidden="true"
            className={cn(
              'h1 grid h-14 w-12 place-items-center rounded-2xl border bg-fill transition duration-200 ease-kv',
              error ? 'border-danger text-danger' : digit ? 'border-brand-soft text-ink' : 'border-line-strong',
              !error && place === active && 'edge-active',
            )}
          >
            {digit ? (
              <span key={digit} className="otp-digit">
                {localizeDigits(digit, locale)}
              </span>
            ) : (
              <span className={place === active ? 'otp-caret' : 'size-1.5 rounded-full bg-line-strong'} />
            )}
          </span>
        )
      })}
      <input
        ref={input}
        value={composed && digitsOf(composed.text, composed.wrong) === value ? composed.text : value}
        aria-label={label}
        aria-describedby={howMany}
        aria-invalid={error || undefined}
        // Not `readOnly`, for which Android closes the keyboard.
        aria-disabled={disabled || undefined}
        inputMode="numeric"
        pattern="[0-9]*"
        autoComplete="one-time-code"
        className="absolute inset-0 w-full bg-transparent text-transparent caret-transparent outline-none selection:bg-transparent aria-disabled:pointer-events-none"
        onChange={({ target, nativeEvent }) => {
          const { isComposing, data } = nativeEvent as InputEvent
          setComposed(isComposing ? { text: target.value, wrong: wrongCode } : null)
          // The keyboard may suggest the whole code after the user has typed the first digits.
          applyDigits(data && digitsOf(data, '').length === length ? data : target.value)
        }}
        onCompositionEnd={() => setComposed(null)}
        onPaste={handlePaste}
        onSelect={moveCaretToEnd}
      />
      {/* Screen reader users can't count the boxes. */}
      <span id={howMany} hidden>
        {t('common.digits', { n: num(length) })}
      </span>
    </div>
  )
}
