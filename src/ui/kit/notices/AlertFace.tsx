/*
 * Picks one of four pictures for a notice through early returns, so their order is the precedence:
 * `toy`, then the pair of avatars, then the icon alone, then one avatar with a small icon. The
 * tone decides the icon in each layout that has one.
 */
import { Bell, Check, Crown, Gem, Heart, Info, type LucideIcon, OctagonAlert, Radio, Sparkle, TriangleAlert } from 'lucide-react'
import { Avatar } from '#/ui/identity/Avatar'
import type { Tone } from '../tones'
import type { AlertSpec } from './alertStore'

/**
 * The `Record` type makes a tone without an icon a type error.
 */
const GLYPHS: Record<Tone, LucideIcon> = {
  neutral: Bell,
  brand: Sparkle,
  love: Heart,
  gold: Crown,
  diamond: Gem,
  live: Radio,
  success: Check,
  warning: TriangleAlert,
  danger: OctagonAlert,
  info: Info,
}

/** The picture of a notice: a person's avatar with a small icon, the notice's own picture, or just the icon. */
export function AlertFace({ tone = 'brand', avatar, name, own, toy }: Pick<AlertSpec, 'tone' | 'avatar' | 'name' | 'own' | 'toy'>) {
  const Glyph = GLYPHS[tone]
  // The heart and the sparkle are filled with the text colour around them; the others stay
  // outlines.
  const fill = tone === 'love' || tone === 'brand' ? 'currentColor' : 'none'
  if (toy) return <img src={toy} alt="" width={44} height={44} draggable={false} className="-my-1.5 shrink-0 object-contain" />
  // `AlertCard` makes itself large on the same condition, so the pair of pictures appears on a
  // large card. Keep the two checks alike.
  if (own !== undefined)
    return (
      <span className="relative flex shrink-0">
        <Avatar src={own} size={48} frame="var(--kv-tone)" />
        <Avatar src={avatar} size={48} frame="var(--kv-tone)" className="-ms-3" />
        <span className="-translate-x-1/2 -bottom-1.5 absolute left-1/2 grid size-6 place-items-center rounded-full bg-tone text-surface ring-2 ring-surface">
          <Glyph size={13} fill={fill} />
        </span>
      </span>
    )
  if (!avatar && !name)
    return (
      <span className="grid size-8 shrink-0 place-items-center rounded-full bg-surface-2 text-tone">
        <Glyph size={16} fill={fill} />
      </span>
    )
  // A name without a picture also ends here. `Avatar` then gets no `src`, and the name itself
  // isn't drawn.
  return (
    <span className="relative shrink-0">
      <Avatar size="sm" src={avatar} />
      <span className="absolute -end-1 -bottom-1 grid size-4 place-items-center rounded-full bg-tone text-surface ring-2 ring-surface">
        <Glyph size={9} strokeWidth={2.75} fill={fill} />
      </span>
    </span>
  )
}
