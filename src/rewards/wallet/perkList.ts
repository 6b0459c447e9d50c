import {
  Crown,
  Eye,
  Headset,
  Layers,
  LoaderPinwheel,
  type LucideIcon,
  MapPinned,
  MegaphoneOff,
  MessagesSquare,
  Mic,
  Package,
  Palette,
  SlidersHorizontal,
  Swords,
  Undo2,
  VenetianMask,
} from 'lucide-react'
import type { TextKey } from '#/core/i18n/translate'

/** The benefits of gold membership, in the order in which they are shown. Some exist only for users who have Around. */
export const GOLD_PERKS: readonly { label: TextKey; icon: LucideIcon; around?: boolean }[] = [
  { label: 'sgold.perk.viewers', icon: Eye, around: true },
  { label: 'sgold.perk.cards', icon: Layers, around: true },
  { label: 'sgold.perk.city', icon: MapPinned, around: true },
  { label: 'sgold.perk.filters', icon: SlidersHorizontal, around: true },
  { label: 'sgold.perk.undo', icon: Undo2, around: true },
  { label: 'sgold.perk.invisible', icon: VenetianMask, around: true },
  { label: 'sgold.perk.players', icon: Swords, around: true },
  { label: 'sgold.perk.ads', icon: MegaphoneOff },
  { label: 'sgold.perk.messages', icon: MessagesSquare },
  { label: 'sgold.perk.voice', icon: Mic },
  { label: 'sgold.perk.skin', icon: Palette },
  { label: 'sgold.perk.spin', icon: LoaderPinwheel },
  { label: 'sgold.perk.chest', icon: Package },
  { label: 'sgold.perk.crown', icon: Crown },
  { label: 'sgold.perk.support', icon: Headset },
]
