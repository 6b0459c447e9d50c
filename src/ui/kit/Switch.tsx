import { spring } from 'motion/react'
import { useRef } from 'react'
import { haptic } from '#/core/device/haptics'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { cn } from './cn'
import { EASE_KV, T } from './motion'

interface SwitchProps {
  checked: boolean
  onChange: (checked: boolean) => void
  label: string
  /** A CSS colour. */
  tone?: string
  disabled?: boolean
}

const TRAVEL = 20
const GLIDE = `translate ${spring({ keyframes: [0, TRAVEL], stiffness: 640, damping: 32 })}, background-color 200ms`
const DRAW = `stroke-dashoffset ${T.swap.duration}s var(--kv-ease), opacity ${T.swap.duration}s var(--kv-ease)`
const easing = `cubic-bezier(${EASE_KV})`
const SQUASH: Keyframe[] = [{ scale: '1 1', easing }, { scale: '1.3 1', offset: 0.4, easing }, { scale: '1 1' }]

export function Switch({ checked, onChange, label, tone = 'var(--kv-brand)', disabled }: SwitchProps) {
  const still = usePrefersReducedMotion()
  const knob = useRef<HTMLSpanElement>(null)
  return (
    <button
      type="button"
      role="switch"
      dir="ltr"
      aria-label={label}
      aria-checked={checked}
      disabled={disabled}
      className={cn(
        'hit relative h-7 w-12 shrink-0 rounded-full transition duration-200 disabled:pointer-events-none disabled:opacity-40',
        checked ? 'shadow-elev-1' : 'bg-surface-3 inset-ring inset-ring-line-strong',
      )}
      style={{ backgroundColor: checked ? tone : undefined }}
      onClick={() => {
        haptic('select')
        if (!still) knob.current?.animate(SQUASH, 300)
        onChange(!checked)
      }}
    >
      <span
        ref={knob}
        className={cn('absolute top-1 left-1 grid size-5 place-items-center rounded-full shadow-sm', checked ? 'bg-surface' : 'bg-knob')}
        style={{ translate: checked ? `${TRAVEL}px` : '0px', transition: GLIDE }}
      >
        <svg
          viewBox="0 0 12 12"
          className="size-3"
          fill="none"
          stroke={tone}
          strokeWidth="2"
          strokeLinecap="round"
          strokeLinejoin="round"
          aria-hidden="true"
        >
          <path
            d="M2.6 6.3 4.9 8.6 9.4 3.7"
            pathLength="1"
            strokeDasharray="1"
            style={{ strokeDashoffset: checked ? 0 : 1, opacity: checked ? 1 : 0, transition: DRAW }}
          />
        </svg>
      </span>
    </button>
  )
}
