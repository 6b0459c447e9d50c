import { cn } from '#/ui/kit/cn'

const LENGTH = 2 * Math.PI * 8
/** Share from which the ring warns. */
const NEARLY = 0.95

/** Shows how full a short text is, and the remaining characters. */
export function BioCounterRing({ value, max, label }: { value: number; max: number; label: string }) {
  const fill = Math.min(1, value / max)
  return (
    <span className={cn('tiny flex items-center gap-1.5', fill >= NEARLY ? 'text-danger' : 'text-brand')}>
      <svg viewBox="0 0 20 20" width="18" height="18" fill="none" strokeWidth="2.5" role="img" aria-label={label} className="-rotate-90">
        <circle cx="10" cy="10" r="8" stroke="var(--kv-line-strong)" />
        <circle
          cx="10"
          cy="10"
          r="8"
          stroke="currentColor"
          strokeLinecap="round"
          strokeDasharray={LENGTH}
          strokeDashoffset={LENGTH * (1 - fill)}
          className="transition-[stroke-dashoffset] duration-120"
        />
      </svg>
      <span aria-hidden="true">{label}</span>
    </span>
  )
}
