import { type RefObject, useEffect, useEffectEvent } from 'react'
import { useBackClose } from '#/core/device/backStack'
import { trapFocus } from './trapFocus'

/** For a dialog that fills the screen: the focus stays in it until back, Escape, or a notice that leads elsewhere closes it. */
export function useOverlay(dialog: RefObject<HTMLElement | null>, onClose: () => void): void {
  const close = useEffectEvent(onClose)
  useBackClose(true, onClose)
  useEffect(() => trapFocus(dialog.current!, document.activeElement, () => close()), [dialog])
}
