import { useMyStyle } from '#/ui/identity/styleStore'
import type { StyleLook, StyleSlot } from '#/ui/rules/styleCatalogue'

/** What the picker shows, to be tried on. */
export interface StylePeek {
  slot: StyleSlot
  id: string
  owned: boolean
}

/** What the person wears, with what they are looking at already on. */
export function useTriedStyle(peek: StylePeek | null): StyleLook {
  const live = useMyStyle()
  return peek && peek.slot !== 'face' ? { ...live, [peek.slot]: peek.id } : live
}
