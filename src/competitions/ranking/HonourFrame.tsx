import type { ReactNode } from 'react'
import { WREATH_ART } from '#/rewards/competitionArt'
import { useImageError } from '#/ui/kit/pictures/useImageError'
import { Bone } from '#/ui/kit/screens/Bones'
import './ranking.css'

/** The wreath's opening is 61 % of its picture. `pad` is the space between it and the face. */
export const honourFrameSize = (face: number, pad = 4): number => Math.round((face + 2 * pad) / 0.61)

const RING = 1.34

interface HonourFrameProps {
  place: 1 | 2 | 3
  /** Size of the face in px. */
  size: number
  children: ReactNode
}

/** The frame around the first three's faces: a wreath for the first, a metal ring for the others. */
export function HonourFrame({ place, size, children }: HonourFrameProps) {
  const [isMissing, miss] = useImageError(WREATH_ART)
  const wreath = place === 1 && !isMissing
  const side = wreath ? honourFrameSize(size, 5) : Math.round(size * RING)
  return (
    <span className="honour-frame" data-place={place} style={{ width: side, height: side }}>
      {wreath && <span aria-hidden="true" className="honour-halo" />}
      <span className="relative inline-grid">{children}</span>
      {wreath ? <img src={WREATH_ART} alt="" draggable={false} className="absolute inset-0 size-full" onError={miss} /> : <RankRing />}
    </span>
  )
}

/** In the metal colour of its place. */
export const RankRing = () => (
  <svg viewBox="0 0 100 100" aria-hidden="true" className="absolute inset-0 size-full" fill="none" stroke="var(--metal)">
    <circle cx="50" cy="50" r="47" strokeWidth="3" strokeLinecap="round" strokeDasharray="0 7.03" />
    <circle cx="50" cy="50" r="39" strokeWidth="3" />
  </svg>
)

export function HonourFrameSkeleton({ place, size }: Omit<HonourFrameProps, 'children'>) {
  const side = place === 1 ? honourFrameSize(size, 5) : Math.round(size * RING)
  return (
    <span className="grid place-items-center" style={{ width: side, height: side }}>
      <Bone className="rounded-full" style={{ width: size, height: size }} />
    </span>
  )
}
