import type { ReactNode } from 'react'

const LENGTH = 2 * Math.PI * 20

interface ProgressRingProps {
  /** 0 to 100. */
  pct: number
  /** A CSS colour. */
  tint: string
  size?: number
  stroke?: number
  children?: ReactNode
}

/** Fills from the top, in writing direction. Its children are centred. */
export const ProgressRing = ({ pct, tint, size = 44, stroke = 2.5, children }: ProgressRingProps) => (
  <span className="relative grid shrink-0 place-items-center" style={{ width: size, height: size, color: tint }}>
    <svg
      viewBox="0 0 44 44"
      fill="none"
      strokeWidth={(stroke * 44) / size}
      aria-hidden="true"
      className="mirror absolute inset-0 size-full"
    >
      <circle cx="22" cy="22" r="20" stroke="currentColor" opacity="0.2" />
      {pct > 0 && (
        <circle
          cx="22"
          cy="22"
          r="20"
          stroke="currentColor"
          strokeLinecap="round"
          strokeDasharray={`${(LENGTH * pct) / 100} ${LENGTH}`}
          transform="rotate(-90 22 22)"
          className="transition-[stroke-dasharray] duration-500 ease-kv"
        />
      )}
    </svg>
    {children}
  </span>
)
