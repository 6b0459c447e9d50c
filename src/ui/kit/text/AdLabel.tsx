import type { ReactNode } from 'react'
import { cn } from '../cn'

/** Marks paid content. */
export const AdLabel = ({ children, className }: { children: ReactNode; className?: string }) => (
  <span className={cn('inline-block rounded-full bg-surface-3 px-1.5 py-1 font-bold text-[10px] text-info leading-none', className)}>
    {children}
  </span>
)
