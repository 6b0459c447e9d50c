import type { StyleLook, StyleSlot } from '#/core/rules/styleCatalogue'
import { useMyStyle } from '#/rewards/style/styleStore'

/** The item in the picker that the user is trying on. */
export interface StylePeek {
  slot: StyleSlot
  id: string
  owned: boolean
}

/** The user's style, including the item that they are previewing. */
export function useTriedStyle(peek: StylePeek | null): StyleLook {
  const live = useMyStyle()
  return peek && peek.slot !== 'face' ? { ...live, [peek.slot]: peek.id } : live
}
