import type { CSSProperties, ElementType } from 'react'
import { useLocale } from '#/ui/i18n/hooks'
import './TextShimmer.css'
import { cn } from './cn'

interface TextShimmerProps {
  children: string
  as?: ElementType
  /** Seconds of one sweep. */
  duration?: number
  /** Half the width of the light, in px for each letter. */
  spread?: number
  repeat?: number
  className?: string
  style?: CSSProperties
}

/** A text over which light passes a few times, in the direction of reading. */
export function TextShimmer({ children, as: Tag = 'span', duration = 2.2, spread = 2.4, repeat = 2, className, style }: TextShimmerProps) {
  const light = {
    '--shimmer-reach': `${children.length * spread}px`,
    animationDuration: `${duration}s`,
    animationIterationCount: repeat,
    animationDirection: useLocale() === 'fa' ? 'normal' : 'reverse',
  }
  return (
    <Tag className={cn('text-shimmer', className)} style={{ ...light, ...style }}>
      {children}
    </Tag>
  )
}
