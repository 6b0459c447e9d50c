import { useAttentionStore } from '#/core/device/attentionStore'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { usePerfMode } from '#/core/device/perfMode'
import { useDigits } from '#/core/i18n/hooks'
import { cn } from '#/ui/kit/cn'
import type { Attention } from './attention'
import './attentionBadge.css'

const MAX_SHOWN = 9

/** A count of things that the user must do, or a dot for things worth knowing. It pulses a few times for a new reason. */
export function AttentionBadge({
  a,
  variant = 'badge',
  className,
}: {
  a: Pick<Attention, 'act' | 'know' | 'sig'>
  variant?: 'badge' | 'dot'
  className?: string
}) {
  const digits = useDigits()
  const pulsed = useAttentionStore((marks) => marks.pulsed)
  const reduced = usePrefersReducedMotion()
  const still = usePerfMode() === 'lite' || reduced
  if (!a.act && !a.know) return null
  const counts = variant === 'badge' && a.act > 0
  return (
    <span
      className={cn(
        'attention pointer-events-none grid shrink-0 place-items-center rounded-full text-white shadow-elev-1 outline-2 outline-white',
        counts ? 'tiny h-[17px] min-w-[17px] px-1 font-bold' : 'size-2.5',
        a.act ? 'is-act' : 'is-know',
        !still && a.sig && a.sig !== pulsed && 'is-new',
        className,
      )}
    >
      {counts && digits(Math.min(a.act, MAX_SHOWN)) + (a.act > MAX_SHOWN ? '+' : '')}
    </span>
  )
}
