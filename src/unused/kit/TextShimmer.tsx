import type { CSSProperties, ElementType } from 'react'
import { useLocale } from '#/core/i18n/hooks'
import './TextShimmer.css'
import { cn } from '#/ui/kit/cn'

interface TextShimmerProps {
  children: string
  as?: ElementType
  /** The duration of one sweep, in seconds. */
  duration?: number
  /** Half the width of the light, in px per letter. */
  spread?: number
  repeat?: number
  className?: string
  style?: CSSProperties
}

/** A text with a light that sweeps over it a few times, in reading direction. */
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
