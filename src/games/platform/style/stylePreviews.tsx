import { Coins, Crown, Flower2, type LucideIcon, PartyPopper, Sparkles, Star, Zap } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import { kindOf, type StyleItem } from '#/core/rules/styleCatalogue'
import { Avatar } from '#/ui/identity/Avatar'
import { avatarLook } from '#/ui/identity/avatars'
import { StyledName } from '#/ui/identity/StyledName'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import type { Tone } from '#/ui/kit/tones'
import '#/messages/thread/thread.css'
import './styleShop.css'

/** The user who tries the items on. */
interface Wearer {
  src: string
  fallback: string
  name: string
}

/** A drawn avatar. */
export function StyleFaceTile({ id }: { id: string }) {
  const { src, ground } = avatarLook(id, 'tile')
  return (
    <span className="block size-13.5 overflow-hidden rounded-full" style={{ background: ground }}>
      {src && <img src={src} alt="" loading="lazy" decoding="async" draggable={false} className="size-full object-cover" />}
    </span>
  )
}

/** A message of the user, in the bubble that they wear. */
export const WornBubble = ({ kind, className = '', children }: { kind: string | null; className?: string; children: string }) => (
  <span data-worn={kind ?? undefined} className={`is-mine is-last ${className}`}>
    <span className="bubble inline-block">{children}</span>
  </span>
)

/** Icons and colours for the effects when a player sits down or wins. */
const ICONS: Partial<Record<string, [Icon: LucideIcon, tone: Tone]>> = {
  'entrance.sparks': [Sparkles, 'gold'],
  'entrance.petals': [Flower2, 'love'],
  'entrance.thunder': [Zap, 'diamond'],
  'entrance.royal': [Crown, 'gold'],
  'victory.stars': [Star, 'gold'],
  'victory.rain': [Coins, 'gold'],
  'victory.fireworks': [PartyPopper, 'love'],
  'victory.crown': [Crown, 'gold'],
}

const MAX_NAME = 9
const shortName = (name: string): string => {
  const letters = Array.from(name)
  return letters.length > MAX_NAME ? `${letters.slice(0, MAX_NAME - 1).join('')}…` : name
}

/** An item as it looks on the user. */
export function StylePreview({ item: { id, slot }, wearer }: { item: StyleItem; wearer: Wearer }) {
  const t = useT()
  if (slot === 'aura') return <Avatar src={wearer.src} fallback={wearer.fallback} size={54} aura={kindOf(id)} />
  if (slot === 'name')
    return (
      <span aria-hidden="true" className="small flex max-w-full overflow-hidden px-1">
        <StyledName look={{ name: id }} className="truncate font-black">
          {shortName(wearer.name)}
        </StyledName>
      </span>
    )
  if (slot === 'bubble')
    return (
      <span aria-hidden="true">
        <WornBubble kind={kindOf(id)} className="style-hello">
          {t('style.bubble.sample')}
        </WornBubble>
      </span>
    )
  const [Icon, tone] = ICONS[id] ?? [Sparkles, 'gold']
  return (
    <IconTile tone={tone} className="size-13.5 rounded-[18px]">
      <Icon size={26} strokeWidth={2.1} />
    </IconTile>
  )
}
