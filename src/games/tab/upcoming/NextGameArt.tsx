/*
 * Draws the picture of an upcoming game and falls back to an icon on a tint when there is no
 * picture or it fails to load. The slug decides the address of the picture, while `art` and `tint`
 * are looked up in tables with a default, so unknown values from the data still give a complete
 * drawing.
 */
import {
  Brain,
  Castle,
  Crown,
  Dices,
  Goal,
  Lightbulb,
  type LucideIcon,
  Puzzle,
  Spade,
  Swords,
  Target,
  Trees,
  VenetianMask,
  Worm,
} from 'lucide-react'
import { gameArtUrl } from '#/games/platform/gameCatalogue'
import { cn } from '#/ui/kit/cn'
import { useImageError } from '#/ui/kit/pictures/useImageError'
import type { NextGame } from './nextGamesStore'
import './nextGameArt.css'

/**
 * Slugs with a picture in `/game/next/`. For `hokm` the address is `/game/next/hokm.webp`, while a
 * slug that isn't listed is passed to `gameArtUrl`.
 */
const PICTURES = ['backgammon', 'forest', 'hokm', 'mafia', 'snakes', 'tictactoe']
function nextGamePicture(slug: string | null): string | undefined {
  if (!slug) return undefined
  // A game that was upcoming may be available by now, and has its own picture then.
  return PICTURES.includes(slug) ? `/game/next/${slug}.webp` : gameArtUrl(slug)
}

const ICONS: Record<string, LucideIcon> = {
  dices: Dices,
  crown: Crown,
  mask: VenetianMask,
  worm: Worm,
  trees: Trees,
  goal: Goal,
  puzzle: Puzzle,
  swords: Swords,
  brain: Brain,
  castle: Castle,
  spade: Spade,
  target: Target,
  lightbulb: Lightbulb,
}

const TINTS: Record<string, string> = {
  brand: 'var(--kv-brand)',
  love: 'var(--kv-love)',
  warning: 'var(--kv-warning)',
  live: 'var(--kv-live)',
  prize: 'var(--kv-gold-metal)',
  gold: 'var(--kv-gold)',
  violet: 'var(--kv-diamond)',
}

/**
 * Icon sizes in pixels. The keys are also the allowed values of the `size` prop.
 */
const SIZES = { sm: 20, lg: 30, xl: 44 } as const

interface NextGameArtProps {
  game: Pick<NextGame, 'slug' | 'art' | 'tint'>
  size?: keyof typeof SIZES
  className?: string
}

/** The picture of an upcoming game, or an icon on its colour. */
export function NextGameArt({ game: { slug, art, tint }, size = 'lg', className }: NextGameArtProps) {
  // A null or unknown tint becomes the brand colour. It is set as the text colour of the frame,
  // which the icons inherit for their strokes.
  const color = TINTS[tint ?? ''] ?? TINTS.brand
  const Icon = ICONS[art ?? ''] ?? Puzzle
  const src = nextGamePicture(slug)
  // After a loading error the icon replaces the picture, so a missing file leaves no broken image.
  const [isMissing, markMissing] = useImageError(src)
  return (
    <span
      aria-hidden="true"
      className={cn(
        'next-art soft:relative grid shrink-0 place-items-center overflow-hidden',
        size === 'sm' ? 'soft:size-5' : 'soft:aspect-16/10 soft:w-full',
        className,
      )}
      style={{ color: color }}
    >
      {src && !isMissing ? (
        <img
          src={src}
          alt=""
          loading="lazy"
          decoding="async"
          draggable={false}
          className="absolute inset-0 size-full object-cover"
          onError={markMissing}
        />
      ) : (
        <>
          {size !== 'sm' && <Icon className="next-art-echo" strokeWidth={1.2} />}
          <Icon size={SIZES[size]} strokeWidth={size === 'sm' ? 2.2 : 1.9} className="relative" />
        </>
      )}
    </span>
  )
}
