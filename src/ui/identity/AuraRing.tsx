import type { CSSProperties } from 'react'
import './worn.css'

/** The ring that a person wears around their avatar. It covers the avatar and has the same box. */
export const AuraRing = ({ kind, width = 2 }: { kind: string; width?: number }) => (
  <span aria-hidden="true" className={`kv-aura is-${kind}`} style={{ '--kv-aura-w': `${width}px` } as CSSProperties} />
)

/** The ring's width for an avatar of this size, in px. */
export const auraWidth = (size: number): number => Math.max(1.5, size * 0.055)
