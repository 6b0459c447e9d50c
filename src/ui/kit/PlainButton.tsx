import { type ComponentProps, useLayoutEffect, useRef, useState } from 'react'

/**
 * A button without a look, for all that have one. Disabled under the focus, it would lose it, and the keyboard would begin anew at the top of
 * the page: it keeps the focus until that moves on. Its `disabled:` classes count meanwhile; in CSS it is `[data-resting]`.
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
