import type { ReactNode } from 'react'

/**
 * Holds the card's static content. Elements that fade or move are its siblings where possible, because moving parts in a clipped element
 * are expensive in every frame.
 */
export const CardFrame = ({ starred = false, children }: { starred?: boolean; children: ReactNode }) => (
  <div className="card-frame" data-starred={starred || undefined}>
    {children}
  </div>
)
