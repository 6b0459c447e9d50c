import { type CSSProperties, useEffect } from 'react'
import { whenUserIdle } from '#/lib/whenUserIdle'
import { Avatar } from '#/ui/identity/Avatar'
import { cn } from '#/ui/kit/cn'
import { loadPlayer, reactionsAnimate } from '#/ui/kit/pictures/lottieFiles'
import { ReactionFace } from './ReactionFace'
import type { ReactionFlight } from './useReactionOverlay'
import './reactions.css'

const DRIFT_PX = 9

/** Reactions that fly over the nearest positioned element. Touches pass through. */
export function ReactionOverlay({ items }: { items: readonly ReactionFlight[] }) {
  // Preloads the animation player while nothing moves. Parsing it takes longer than a frame, and the first reaction comes in the middle of
  // the game.
  useEffect(() => (reactionsAnimate() ? whenUserIdle(() => loadPlayer().catch(() => {})) : undefined), [])
  if (!items.length) return null
  return (
    <span aria-hidden="true" className="pointer-events-none absolute inset-0 z-10 grid place-items-center">
      {items.map(({ emoji, n, from, by }) => (
        <span
          key={n}
          className={cn('reaction-flight passes', from && 'is-thrown')}
          style={
            {
              '--drift': `${((n % 3) - 1) * DRIFT_PX}px`,
              '--from-x': `${from?.x ?? 0}px`,
              '--from-y': `${from?.y ?? 0}px`,
            } as CSSProperties
          }
        >
          <ReactionFace id={emoji} beat={n} className="size-14 text-[34px]" />
          {by && (
            <span
              className="absolute end-0 bottom-0 grid size-5 place-items-center overflow-hidden rounded-full"
              style={{ background: by.color, boxShadow: `0 0 0 1.5px ${by.color}` }}
            >
              <Avatar size={20} src={by.src} fallback={by.fallback} name={by.name} />
            </span>
          )}
        </span>
      ))}
    </span>
  )
}
