import { type ComponentProps, useLayoutEffect, useRef, useState } from 'react'

/**
 * An unstyled button, the base of all others. A focused button that becomes `disabled` would lose the focus, and the next Tab press would
 * start at the top of the page. So it keeps the focus until the user moves on. Meanwhile its `disabled:` classes apply; in CSS, use
 * `[data-resting]`.
 */
export function PlainButton({ disabled = false, onClick, onFocus, onBlur, ...rest }: Omit<ComponentProps<'button'>, 'type'>) {
  const isFocused = useRef(false)
  const [isHeld, setHeld] = useState(false)
  useLayoutEffect(() => {
    if (disabled && isFocused.current) setHeld(true)
  }, [disabled])
  const isResting = disabled && isHeld
  return (
    <button
      {...rest}
      {...(isResting && { 'aria-disabled': true, 'data-resting': true })}
      type="button"
      disabled={disabled && !isHeld}
      onClick={isResting ? undefined : onClick}
      onFocus={(event) => {
        isFocused.current = true
        onFocus?.(event)
      }}
      onBlur={(event) => {
        isFocused.current = false
        setHeld(false)
        onBlur?.(event)
      }}
    />
  )
}
