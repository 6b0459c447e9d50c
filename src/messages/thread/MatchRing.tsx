import { type ReactNode, useId } from 'react'
import { clamp } from '#/lib/clamp'

interface MatchRingProps {
  /** How well two people match. */
  percent: number
  size?: number
  stroke?: number
  dim?: boolean
  children?: ReactNode
}

/** A face inside a ring that shows how well two people match. */
export function MatchRing({ percent, size = 62, stroke = 3, dim = false, children }: MatchRingProps) {
  const id = useId()
  const radius = (size - stroke) / 2
  const length = 2 * Math.PI * radius
  const circle = { cx: size / 2, cy: size / 2, r: radius, fill: 'none', strokeWidth: stroke }
  return (
    <span className="relative grid shrink-0 place-items-center" style={{ width: size, height: size }}>
      <svg aria-hidden="true" width={size} height={size} className="absolute inset-0 -rotate-90">
        <linearGradient id={id} x2="1" y2="1">
          <stop stopColor="var(--kv-love)" />
          <stop offset="0.52" stopColor="var(--kv-diamond)" />
          <stop offset="1" stopColor="var(--kv-brand)" />
        </linearGradient>
        <circle {...circle} stroke="var(--kv-surface-3)" />
        <circle
          {...circle}
          stroke={dim ? 'var(--kv-line-strong)' : `url(#${id})`}
          strokeLinecap="round"
          strokeDasharray={length}
          strokeDashoffset={length * (1 - clamp(percent, 0, 100) / 100)}
        />
      </svg>
      {children}
    </span>
  )
}
