import type { ReactNode } from 'react'
import { cn } from '../cn'
import { TONES, type Tone } from '../tones'

/** An icon on a light background of its tone. */
export const IconTile = ({ tone = 'brand', className, children }: { tone?: Tone; className?: string; children: ReactNode }) => (
  <span
    aria-hidden="true"
    className={cn(
      TONES[tone],
      'grid soft:size-9.5 shrink-0 place-items-center soft:rounded-[13px] soft:bg-tone-soft soft:text-tone',
      className,
    )}
  >
    {children}
  </span>
)
