import { type RefObject, useEffect, useEffectEvent } from 'react'
import { useBackClose } from '#/core/device/backStack'
import { trapFocus } from '#/ui/kit/trapFocus'

/** For a dialog that fills the screen: back and Escape close it, and the focus stays in it until then. */
export function useOverlay(dialog: RefObject<HTMLElement | null>, onClose: () => void): void {
  const close = useEffectEvent(onClose)
  useBackClose(true, onClose)
  useEffect(() => trapFocus(dialog.current!, document.activeElement, () => close()), [dialog])
}
