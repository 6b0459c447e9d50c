import type { ReactNode } from 'react'
import { cn } from './cn'

const TONES = {
  neutral: 'bg-surface-2 text-ink-muted',
  brand: 'bg-brand-soft text-brand',
  gold: 'bg-gold-soft text-gold',
  live: 'bg-live-soft text-live',
  danger: 'bg-danger-soft text-danger',
  warning: 'bg-warning-soft text-warning',
} as const

interface BadgeProps {
  tone?: keyof typeof TONES
  icon?: ReactNode
  className?: string
  children?: ReactNode
}

export const Badge = ({ tone = 'neutral', icon, className, children }: BadgeProps) => (
  <span
    className={cn(
      'tiny inline-flex items-center gap-1 whitespace-nowrap rounded-full soft:px-2 soft:py-0.5 font-medium',
      TONES[tone],
      className,
    )}
  >
    {icon}
    {children}
  </span>
)
