import type { CSSProperties } from 'react'
import { mulberry32 } from '#/lib/mulberry32'
import { cn } from '../cn'
import './SparklesCore.css'

interface Field {
  count?: number
  /** In px. */
  minSize?: number
  maxSize?: number
  /** The approximate length of a dot's cycle, in seconds. */
  life?: number
  seed?: number
}

function createSparkles({ count = 18, minSize = 1.5, maxSize = 3.5, life = 2.4, seed = 1 }: Field): CSSProperties[] {
  const random = mulberry32(Math.imul(seed, 2654435761))
  return Array.from({ length: count }, () => {
    const left = `${random() * 100}%`
    const top = `${random() * 100}%`
    const size = minSize + random() * (maxSize - minSize)
    const cycle = life * (0.7 + 0.6 * random())
    // A negative delay, so that the dots are at different stages from the start.
    const delay = -random() * 2 * life
    return { left, top, width: size, height: size, '--sd-life': `${cycle}s`, '--sd-delay': `${delay}s` } as CSSProperties
  })
}

/** Twinkling dots over the element that contains them. The same seed always gives the same dots. */
export const SparklesCore = ({ color = 'currentcolor', className, ...field }: Field & { color?: string; className?: string }) => (
  <span aria-hidden="true" className={cn('pointer-events-none absolute inset-0 overflow-hidden rounded-[inherit]', className)}>
    {createSparkles(field).map((style, k) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the dot
      <span key={k} className="sparkle" style={{ ...style, background: color }} />
    ))}
  </span>
)
