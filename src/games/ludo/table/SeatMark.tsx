import { cn } from '#/ui/kit/cn'

/** By seat number: red, green, yellow and blue. */
const SHAPES = ['M8 1.5 15 14H1Z', 'M2 2h12v12H2Z', 'M8 1.5a6.5 6.5 0 1 1 0 13 6.5 6.5 0 0 1 0-13Z', 'm8 .5 7.5 7.5L8 15.5.5 8Z']

/** A seat's shape, for users who can't distinguish some of the colours. */
export const SeatMark = ({ seat, className }: { seat: number; className?: string }) => (
  <svg viewBox="0 0 16 16" fill="currentColor" aria-hidden="true" className={cn('seat-mark', className)}>
    <path d={SHAPES[seat]} />
  </svg>
)
