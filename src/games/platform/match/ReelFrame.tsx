import type { CSSProperties, ReactNode } from 'react'
import { REEL_FACE_PX } from './reel'
import './reel.css'

interface ReelFrameProps {
  /** The size of the content, in px. */
  size?: number
  rim?: number
  children?: ReactNode
}

/** A round glass frame around a player's face. */
export function ReelFrame({ size = REEL_FACE_PX, rim = 7, children }: ReelFrameProps) {
  const outer = size + 2 * rim
  const inner = `${(size / outer) * 100}%`
  return (
    <span className="reel-frame" style={{ width: outer, height: outer, '--rim': `${rim}px`, '--inner': inner } as CSSProperties}>
      {children}
    </span>
  )
}
