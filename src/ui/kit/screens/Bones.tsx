import type { CSSProperties, ReactNode } from 'react'
import { Skeleton } from './Skeleton'

/** The skeleton of a page that is loading. Screen readers announce its label once. */
export const Bones = ({ label, className, children }: { label: string; className?: string; children?: ReactNode }) => (
  <div role="status" aria-busy="true" aria-label={label} className={className}>
    {children}
  </div>
)

export const Bone = ({ className, style }: { className?: string; style?: CSSProperties }) => (
  <Skeleton className={className} style={style} />
)
