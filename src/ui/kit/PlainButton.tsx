import { type ComponentProps, useState } from 'react'

/**
 * An unstyled button, the base of all others. A focused button that becomes `disabled` would lose the focus, and the next Tab press would
 * start at the top of the page. So it keeps the focus until the user moves on. Meanwhile its `disabled:` classes apply; in CSS, use
 * `[data-resting]`.
 */
export function PlainButton({ disabled = false, onClick, onFocus, onBlur, ...rest }: Omit<ComponentProps<'button'>, 'type'>) {
  const [isFocused, setFocused] = useState(false)
  const isResting = disabled && isFocused
  return (
    <button
      {...rest}
      {...(isResting && { 'aria-disabled': true, 'data-resting': true })}
      type="button"
      disabled={disabled && !isFocused}
      onClick={isResting ? undefined : onClick}
      onFocus={(event) => {
        setFocused(true)
        onFocus?.(event)
      }}
      onBlur={(event) => {
        setFocused(false)
        onBlur?.(event)
      }}
    />
  )
}
