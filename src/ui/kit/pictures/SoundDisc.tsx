import { Radio } from 'lucide-react'
import type { CSSProperties } from 'react'
import { cn } from '../cn'
import './SoundDisc.css'

const SIZES = { xs: 26, sm: 44, md: 64, lg: 168 } as const

interface SoundDiscProps {
  cover?: string | null
  /** Determines the colours of the label if there is no cover. */
  seed?: string
  size?: keyof typeof SIZES
  playing?: boolean
  className?: string
  style?: CSSProperties
}

/** A number from 0 to 100 that is always the same for a text. */
function shareOf(seed: string): number {
  let hash = 0
  for (let k = 0; k < seed.length; k++) hash = (hash * 31 + seed.charCodeAt(k)) % 997
  return Math.round((100 * hash) / 997)
}

/** A sound, drawn as a record. */
export function SoundDisc({ cover, seed = '', size = 'md', playing = false, className, style }: SoundDiscProps) {
  const px = SIZES[size]
  const share = shareOf(seed)
  const hole = Math.max(3, Math.round(px * 0.09))
  return (
    <span
      aria-hidden="true"
      data-playing={playing || undefined}
      className={cn('disc soft:relative inline-block shrink-0', className)}
      style={{ width: px, height: px, ...style }}
    >
      <span className="disc-record" />
      <span
        className={cn('disc-label', !cover && 'is-drawn')}
        style={{ inset: Math.round(px * 0.21), '--share': `${share}%` } as CSSProperties}
      >
        {cover ? <img src={cover} alt="" draggable={false} /> : px >= 56 && <Radio size={Math.round(px * 0.22)} strokeWidth={2.4} />}
      </span>
      <span className="disc-hole" style={{ width: hole, height: hole }} />
    </span>
  )
}
