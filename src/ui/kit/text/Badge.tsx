import type { ReactNode } from 'react'
import { cn } from '../cn'
import { TONES, type Tone } from '../tones'

interface BadgeProps {
  tone?: Tone
  icon?: ReactNode
  className?: string
  children?: ReactNode
}

export const Badge = ({ tone = 'neutral', icon, className, children }: BadgeProps) => (
  <span
    className={cn(
      TONES[tone],
      'soft:tiny inline-flex items-center gap-1 whitespace-nowrap rounded-full soft:bg-tone-soft soft:px-2 soft:py-0.5 soft:font-medium soft:text-tone',
      className,
    )}
  >
    {icon}
    {children}
  </span>
)
