import type { ReactNode } from 'react'

/** A label on a photo. */
export const OverChip = ({ children }: { children: ReactNode }) => (
  <span className="tiny inline-flex min-h-6.5 max-w-full items-center gap-1.5 whitespace-nowrap rounded-full bg-white/16 px-2.5 font-medium backdrop-blur-md">
    {children}
  </span>
)
