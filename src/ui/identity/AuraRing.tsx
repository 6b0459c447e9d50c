import type { CSSProperties } from 'react'
import './worn.css'

/** The worn ring around a round picture. It lies over the picture, in the same box. */
export const AuraRing = ({ kind, width = 2 }: { kind: string; width?: number }) => (
  <span aria-hidden="true" className={`kv-aura is-${kind}`} style={{ '--kv-aura-w': `${width}px` } as CSSProperties} />
)

/** The width that suits a picture of this size, in px. */
export const auraWidth = (size: number): number => Math.max(1.5, size * 0.055)
