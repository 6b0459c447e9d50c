import { cn } from '#/ui/kit/cn'

interface SegmentsProps {
  count: number
  filled: number
  className?: string
}

/** A bar in steps. What it shows is written beside it. */
export const Segments = ({ count, filled, className }: SegmentsProps) => (
  <span aria-hidden="true" className={cn('mission-steps', className)}>
    {Array.from({ length: count }, (_, k) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: a step is its place
      <i key={k} data-filled={k < filled || undefined} />
    ))}
  </span>
)
