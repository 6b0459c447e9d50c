import type { RefObject } from 'react'
import { useBackClose } from '#/core/device/backStack'
import { useFocusTrap } from './trapFocus'

/** For a dialog that fills the screen: the focus stays in it until back, Escape, or a notice that leads elsewhere closes it. */
export function useOverlay(dialog: RefObject<HTMLElement | null>, onClose: () => void): void {
  useBackClose(true, onClose)
  useFocusTrap(dialog, { onEscape: onClose })
}
