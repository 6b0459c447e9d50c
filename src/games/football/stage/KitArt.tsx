import type { FootballKind } from '../kitCatalogue'
import { ArtCanvas } from './ArtCanvas'
import { CrowdBars } from './CrowdBars'
import { drawKitArt, picturesOf } from './drawKit'

interface KitArtProps {
  kind: FootballKind
  id: string
  /** Height in px. A stadium is 1.6 times as wide. */
  size: number
  round?: boolean
  /** Draws the item on a stage. */
  stage?: boolean
  /** The club whose crest is on a disc. */
  club?: string
}

/** A picture of a football item. */
export function KitArt({ kind, id, size, round = true, stage = false, club }: KitArtProps) {
  if (kind === 'crowd') return <CrowdBars id={id} size={size} />
  const width = kind === 'stadium' ? 1.6 * size : size
  return (
    <ArtCanvas
      width={width}
      height={size}
      pictures={picturesOf(kind, id, club)}
      draw={(canvas, palette, lite) => drawKitArt(canvas, kind, id, width, size, palette, lite, { stage, club, thumb: size <= 120 })}
      className={round ? 'rounded-field' : ''}
    />
  )
}
