import { Gamepad2 } from 'lucide-react'
import { cn } from '#/ui/kit/cn'
import { gameArtUrl, gameById } from '../gameCatalogue'

interface GameArtProps {
  game: string
  size?: 'sm' | 'lg'
  className?: string
}

/** The picture of a game on its colour. Games that this version doesn't know get a general icon. */
export function GameArt({ game, size = 'lg', className }: GameArtProps) {
  const tint = gameById(game)?.tint ?? 'var(--kv-brand)'
  const src = gameArtUrl(game, size)
  return (
    <span
      aria-hidden="true"
      className={cn(
        'grid shrink-0 place-items-center overflow-hidden',
        size === 'sm' ? 'soft:size-5 soft:rounded-md' : 'soft:aspect-video soft:w-full soft:rounded-field',
        className,
      )}
      style={{ color: tint, background: `color-mix(in srgb, ${tint} 10%, var(--kv-surface))` }}
    >
      {src ? (
        <img src={src} alt="" loading="lazy" decoding="async" draggable={false} className="size-full object-cover" />
      ) : (
        <Gamepad2 size={size === 'sm' ? 14 : 60} />
      )}
    </span>
  )
}
