import type { ComponentProps } from 'react'
import { type HapticKind, haptic } from '#/core/device/haptics'

interface PlainButtonProps extends ComponentProps<'button'> {
  /** The vibration at a press, before `onClick`. */
  feel?: HapticKind
}

/**
 * An unstyled button, the base of all others. The browser would take the focus from a button that its own press disables. So a `disabled`
 * one stays enabled for the browser, but ignores presses and the Tab key. Its `disabled:` classes apply; in CSS, use `[data-disabled]`.
 */
export function PlainButton({ feel, disabled = false, onClick, ...rest }: PlainButtonProps) {
  return (
    // biome-ignore lint/correctness/noRestrictedElements: all others use this one
    <button
      type="button"
      {...rest}
      {...(disabled && { 'aria-disabled': true, 'data-disabled': true, tabIndex: -1 })}
      onClick={(event) => {
        if (disabled) {
          // The press is also not meant for a form or a card around the button.
          event.preventDefault()
          event.stopPropagation()
          return
        }
        if (feel) haptic(feel)
        onClick?.(event)
      }}
    />
  )
}
