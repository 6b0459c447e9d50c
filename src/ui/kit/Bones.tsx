import type { CSSProperties, ReactNode } from 'react'
import { Skeleton } from './Skeleton'

/** The outline of a page that is loading, announced once by its label. */
export const Bones = ({ label, className, children }: { label: string; className?: string; children?: ReactNode }) => (
  <div role="status" aria-busy="true" aria-label={label} className={className}>
    {children}
  </div>
)

export const Bone = ({ className, style }: { className?: string; style?: CSSProperties }) => (
  <Skeleton className={className} style={style} />
)
