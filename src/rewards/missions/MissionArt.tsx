import {
  BellRing,
  Brain,
  Dices,
  Disc3,
  Gift,
  Grid2x2,
  Handshake,
  IdCard,
  ImagePlus,
  Layers,
  LayoutGrid,
  type LucideIcon,
  MailCheck,
  MessageCircle,
  Play,
  Radar,
  Rocket,
  Send,
  Star,
  Target,
  Ticket,
  UserCheck,
} from 'lucide-react'
import { cn } from '#/ui/kit/cn'
import { ToyArt } from '../ToyArt'
import { missionPicture } from './missionPictures'

const ICONS: Record<string, LucideIcon> = {
  BellRing,
  Brain,
  Dices,
  Disc3,
  Gift,
  Grid2x2,
  Handshake,
  IdCard,
  ImagePlus,
  Layers,
  LayoutGrid,
  MailCheck,
  MessageCircle,
  Play,
  Radar,
  Rocket,
  Send,
  Star,
  Ticket,
  UserCheck,
}

interface MissionArtProps {
  id?: string
  icon: string
  /** The sizes of the fallback icon and of the picture, in px. */
  iconSize?: number
  size?: number
  className?: string
}

export function MissionArt({ id, icon, iconSize = 18, size = 34, className }: MissionArtProps) {
  const Icon = ICONS[icon] ?? Target
  return (
    <ToyArt
      src={missionPicture(id, icon)}
      size={size}
      className={cn('mission-toy', className)}
      fallback={
        <span
          className={cn('grid shrink-0 place-items-center rounded-2xl bg-brand-soft text-brand', className)}
          style={{ width: size, height: size }}
        >
          <Icon size={iconSize} aria-hidden="true" />
        </span>
      }
    />
  )
}
