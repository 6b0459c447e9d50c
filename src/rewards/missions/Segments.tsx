import { cn } from '#/ui/kit/cn'

interface SegmentsProps {
  count: number
  filled: number
  className?: string
}

/** A progress bar with steps. Hidden from screen readers, because the same values are written beside it. */
export const Segments = ({ count, filled, className }: SegmentsProps) => (
  <span aria-hidden="true" className={cn('mission-steps', className)}>
    {Array.from({ length: count }, (_, k) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the step
      <i key={k} data-filled={k < filled || undefined} />
    ))}
  </span>
)
