import type { CSSProperties, Ref } from 'react'
import { cn } from '../cn'
import './Waveform.css'

interface WaveformProps {
  /** Heights from 0 to 1. Undefined while they are loading; `null` if there are none. */
  peaks?: readonly number[] | null
  /** The number of bars shown without peaks. */
  placeholder?: number
  /** The caller writes the played share, from 0 to 1, into the element's `--kv-wave-p`, without rendering. */
  ref?: Ref<HTMLSpanElement>
  tone?: string
  fill?: string
  className?: string
  style?: CSSProperties
}

/** Bars in the shape of two gentle waves. */
const createPlaceholder = (bars: number) => Array.from({ length: bars }, (_, k) => 0.34 + 0.24 * Math.sin((4 * Math.PI * k) / bars))

function Bars({ heights, color, opacity }: { heights: readonly number[]; color: string; opacity?: number }) {
  return (
    <span className="wave-bars" style={{ color, opacity }}>
      {heights.map((height, k) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the bar
        <span key={k} style={{ transform: `scaleY(${Math.max(0.06, height)})` }} />
      ))}
    </span>
  )
}

export function Waveform({
  peaks,
  placeholder = 48,
  ref,
  tone = 'currentcolor',
  fill = 'var(--kv-brand)',
  className,
  style,
}: WaveformProps) {
  const heights = peaks ?? createPlaceholder(placeholder)
  return (
    <span ref={ref} aria-hidden="true" className={cn('soft:relative soft:block soft:h-7', className)} style={style}>
      <Bars heights={heights} color={tone} opacity={peaks === null ? 0.22 : 0.36} />
      <span className="wave-window">
        <Bars heights={heights} color={fill} />
      </span>
    </span>
  )
}
