import { Eye, Headset, Layers, type LucideIcon, MapPinned, MessagesSquare, SlidersHorizontal } from 'lucide-react'
import type { TextKey } from '#/core/i18n/translate'

/** The benefits of gold membership, in the order in which they are shown. Some exist only for users who have Around. */
export const GOLD_PERKS: readonly { label: TextKey; icon: LucideIcon; around?: boolean }[] = [
  { label: 'sgold.perk.viewers', icon: Eye, around: true },
  { label: 'sgold.perk.cards', icon: Layers, around: true },
  { label: 'sgold.perk.city', icon: MapPinned, around: true },
  { label: 'sgold.perk.filters', icon: SlidersHorizontal, around: true },
  { label: 'sgold.perk.messages', icon: MessagesSquare },
  { label: 'sgold.perk.support', icon: Headset },
]
