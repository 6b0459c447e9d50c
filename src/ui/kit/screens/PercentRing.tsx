/*
 * Draws a track and a coloured arc as two SVG circles with the same geometry. The sign of `pct`
 * chooses between a still ring that fills from the top and a spinning quarter arc.
 */
import type { ReactNode } from 'react'
import { cn } from '../cn'
import './Spinner.css'

interface PercentRingProps {
  size: number
  /** A negative value means that the progress is unknown. The ring then rotates. */
  pct: number
  width?: number
  children?: ReactNode
}

/** A circular progress bar with content in the centre. */
export function PercentRing({ size, pct, width = 3, children }: PercentRingProps) {
  // `NaN` counts as unknown too. The dash offset is 100 minus the percentage: 30 gives 70, which
  // leaves 30% visible.
  const known = pct >= 0
  // Keeps the stroke inside the box: size 40 and width 3 give a radius of 18.5, so the outer edge
  // is at 20.
  const circle = { cx: size / 2, cy: size / 2, r: (size - width) / 2, strokeWidth: width, fill: 'none' }
  return (
    <span className="relative inline-grid shrink-0 place-items-center" style={{ width: size, height: size }}>
      <svg
        width={size}
        height={size}
        aria-hidden="true"
        className={cn('absolute inset-0', known ? '-rotate-90' : 'spinner')}
        style={known ? undefined : { animationDuration: '1.1s' }}
      >
        <circle {...circle} className="stroke-surface-3" />
        <circle
          {...circle}
          pathLength={100}
          strokeDasharray="100 200"
          strokeDashoffset={known ? 100 - Math.min(100, pct) : 75}
          strokeLinecap="round"
          className="stroke-brand transition-[stroke-dashoffset] duration-380 ease-linear"
        />
      </svg>
      {children}
    </span>
  )
}
