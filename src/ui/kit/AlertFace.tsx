import { Check, Crown, Heart, Info, type LucideIcon, OctagonAlert, Sparkle, TriangleAlert } from 'lucide-react'
import { Avatar } from '#/ui/identity/Avatar'
import type { AlertSpec, AlertTone } from './alertStore'

const GLYPHS: Record<AlertTone, LucideIcon> = {
  brand: Sparkle,
  love: Heart,
  gold: Crown,
  success: Check,
  warning: TriangleAlert,
  danger: OctagonAlert,
  info: Info,
}

/** The person's picture with a small sign of the tone, or the sign alone. */
export function AlertFace({ tone = 'brand', avatar, name }: Pick<AlertSpec, 'tone' | 'avatar' | 'name'>) {
  const Glyph = GLYPHS[tone]
  const fill = tone === 'love' || tone === 'brand' ? 'currentColor' : 'none'
  if (!avatar && !name)
    return (
      <span className="grid size-8 shrink-0 place-items-center rounded-full bg-surface-2 text-[var(--kv-alert-tone)]">
        <Glyph size={16} fill={fill} />
      </span>
    )
  return (
    <span className="relative shrink-0">
      <Avatar size="sm" src={avatar} name={name} />
      <span className="absolute -end-1 -bottom-1 grid size-4 place-items-center rounded-full bg-[var(--kv-alert-tone)] text-surface ring-2 ring-surface">
        <Glyph size={9} strokeWidth={2.75} fill={fill} />
      </span>
    </span>
  )
}
