import type { RefObject } from 'react'
import { useBackClose } from '#/ui/navigation/backStack'
import { useFocusTrap } from './trapFocus'

/** For a full-screen dialog: the focus stays in it until the back button, Escape, or a notice that opens another page closes it. */
export function useOverlay(dialog: RefObject<HTMLElement | null>, onClose: () => void): void {
  useBackClose(true, onClose)
  useFocusTrap(dialog, { onEscape: onClose })
}
