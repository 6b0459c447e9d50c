import { usePerfMode } from '#/core/device/perfMode'
import { clamp } from '#/lib/clamp'
import { cn } from '#/ui/kit/cn'

/** Height of the moving band, as a share of the picture's height. */
const BAND = 0.3
const GLIDE = 'transition-transform duration-900 ease-linear'

/** Covers a picture while it is being checked, and clears from the top down. Without `progress` it doesn't clear. */
export function ScreeningVeil({ progress, className }: { progress?: number; className?: string }) {
  const perf = usePerfMode()
  const done = clamp(progress ?? 0, 0, 1)
  return (
    <span aria-hidden="true" className={cn('pointer-events-none absolute inset-0 overflow-hidden', className)}>
      <span className={cn('absolute inset-0 origin-bottom bg-surface/32', GLIDE)} style={{ transform: `scaleY(${1 - done})` }} />
      {progress !== undefined && perf !== 'lite' && (
        <span className={cn('absolute inset-0', GLIDE)} style={{ transform: `translateY(${done * 100}%)` }}>
          <span
            className="absolute inset-x-0 border-brand border-b-[1.5px] bg-linear-to-b from-transparent via-62% via-brand/22 to-brand/46 shadow-[0_2px_12px_var(--kv-brand)]"
            style={{ top: `${-BAND * 100}%`, height: `${BAND * 100}%` }}
          />
        </span>
      )}
    </span>
  )
}
