import { cn } from '#/ui/kit/cn'

interface StepBarProps {
  count: number
  filled: number
  /** Class of the filled segments. */
  fill?: string
  className?: string
}

/** A segmented bar. Its value must also be written beside it. */
export const StepBar = ({ count, filled, fill = 'bg-gold-fill', className }: StepBarProps) => (
  <span aria-hidden="true" className={cn('flex h-1.5 gap-1', className)}>
    {Array.from({ length: count }, (_, k) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the part
      <i key={k} className={cn('flex-1 rounded-full', k < filled ? fill : 'bg-surface-3')} />
    ))}
  </span>
)
