/*
 * Places a football item over a background picture that follows the theme, at a height that keeps
 * it on the same spot of the picture whatever its size.
 */
import type { ReactNode } from 'react'
import { useRootTheme } from '#/ui/kit/rootTheme'
import type { FootballKind } from '../kitCatalogue'
import { KitArt } from './KitArt'

/** An illuminated stage for its children. */
export function KitStage({ children }: { children: ReactNode }) {
  // A theme other than dark, or none, gets the light picture.
  const theme = useRootTheme() === 'dark' ? 'dark' : 'light'
  return (
    <div className="relative aspect-[15/10] w-full overflow-hidden">
      <img src={`/game/football/stage/${theme}.webp`} alt="" aria-hidden className="absolute inset-0 size-full object-cover" />
      {children}
    </div>
  )
}

interface KitOnStageProps {
  kind: FootballKind
  id: string
  size: number
  club?: string
}

/** An item that stands on the stage. */
export function KitOnStage({ kind, id, size, club }: KitOnStageProps) {
  // The line at 71% of the stage's height crosses the item 82% of the way down: with a size of
  // 104, its top is 85 px above that line.
  return (
    <KitStage>
      <div className="absolute inset-x-0 grid place-items-center" style={{ height: size, top: `calc(71% - ${Math.round(0.82 * size)}px)` }}>
        <KitArt kind={kind} id={id} size={size} club={club} round={false} />
      </div>
    </KitStage>
  )
}
