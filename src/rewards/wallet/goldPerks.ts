import { Eye, Headset, Layers, type LucideIcon, MapPinned, MessagesSquare, SlidersHorizontal } from 'lucide-react'
import type { TextKey } from '#/ui/i18n/translate'

/** The benefits of gold membership, in the order in which they are shown. */
export const GOLD_PERKS: readonly { label: TextKey; icon: LucideIcon }[] = [
  { label: 'sgold.perk.viewers', icon: Eye },
  { label: 'sgold.perk.cards', icon: Layers },
  { label: 'sgold.perk.city', icon: MapPinned },
  { label: 'sgold.perk.filters', icon: SlidersHorizontal },
  { label: 'sgold.perk.messages', icon: MessagesSquare },
  { label: 'sgold.perk.support', icon: Headset },
]
