import type { ReactNode } from 'react'

/** The card itself is one picture. What fades or moves on it lies beside it, since a cut-out with moving parts costs every frame. */
export const CardFrame = ({ starred = false, children }: { starred?: boolean; children: ReactNode }) => (
  <div className="card-frame" data-starred={starred || undefined}>
    {children}
  </div>
)
