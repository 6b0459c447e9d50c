import { useEffect, useRef } from 'react'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { EASE_KV, T } from '../animation/transitions'
import { cn } from '../cn'

const TRAVEL = 20
const GLIDE = `translate ${T.spring.duration}s cubic-bezier(${T.spring.ease}), background-color 200ms`
const DRAW = `stroke-dashoffset ${T.swap.duration}s var(--kv-ease), opacity ${T.swap.duration}s var(--kv-ease)`
const easing = `cubic-bezier(${EASE_KV})`
const SQUASH: Keyframe[] = [{ scale: '1 1', easing }, { scale: '1.3 1', offset: 0.4, easing }, { scale: '1 1' }]

/** Draws a switch. The caller handles the touches. `tone` is a CSS colour. */
export function SwitchTrack({ checked, tone = 'var(--kv-brand)' }: { checked: boolean; tone?: string }) {
  const still = usePrefersReducedMotion()
  const knob = useRef<HTMLSpanElement>(null)
  const shown = useRef(checked)
  useEffect(() => {
    if (shown.current === checked) return
    shown.current = checked
    if (!still) knob.current?.animate(SQUASH, 300)
  }, [checked, still])
  return (
    <span
      dir="ltr"
      aria-hidden="true"
      className={cn(
        'relative block h-7 w-12 shrink-0 rounded-full transition duration-200',
        checked ? 'shadow-elev-1' : 'inset-ring inset-ring-line-strong bg-surface-3',
      )}
      style={{ backgroundColor: checked ? tone : undefined }}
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
    </span>
  )
}
