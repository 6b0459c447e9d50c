import { cn } from '#/ui/kit/cn'
import { type DiceSkin, dieSkinStyle } from './diceSkins'
import { DIE_FACES, diePose } from './dieFaces'
import './LudoDie.css'

const VISIBLE = DIE_FACES.filter(({ side }) => ['left', 'bottom', 'back'].includes(side))

interface DieArtProps {
  skin: DiceSkin
  /** Fills the gaps at the rounded corners, which are visible only on a large die. */
  large?: boolean
  className?: string
}

/** A picture of a die that shows a five. It has only the visible sides, because 3D surfaces are slow to paint. */
export const DieArt = ({ skin, large = false, className }: DieArtProps) => (
  <span className={cn('die', className)} style={dieSkinStyle(skin)}>
    <span className="die-shadow" />
    <span className="die-cube" style={{ transform: diePose(5, 0, false) }}>
      {large && VISIBLE.map(({ side }) => <span key={side} className={`die-core die-${side}`} />)}
      {VISIBLE.map(({ side, background }) => (
        <span key={side} className={`die-face die-${side}`} style={{ background }} />
      ))}
    </span>
  </span>
)
