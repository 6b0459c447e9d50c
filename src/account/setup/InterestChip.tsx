import type { Interest } from '#/people/interests'
import { Chip } from '#/ui/kit/buttons/Chip'
import { cn } from '#/ui/kit/cn'

interface InterestChipProps {
  interest: Pick<Interest, 'emoji'>
  label: string
  on: boolean
  /** The maximum number is chosen. */
  muted: boolean
  onClick: () => void
}

export const InterestChip = ({ interest, label, on, muted, onClick }: InterestChipProps) => (
  <Chip
    active={on}
    disabled={muted}
    icon={<span aria-hidden="true">{interest.emoji}</span>}
    className={cn('transition-opacity', on && 'bg-brand bg-sheen text-on-brand', muted && 'opacity-40')}
    onClick={onClick}
  >
    {label}
  </Chip>
)
