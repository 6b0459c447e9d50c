import { Check } from 'lucide-react'
import type { ReactNode } from 'react'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { IconTile } from '#/ui/kit/pictures/IconTile'

interface PlaceOptionProps {
  icon: ReactNode
  title: string
  sub: string
  on: boolean
  onClick: () => void
}

export const PlaceOption = ({ icon, title, sub, on, onClick }: PlaceOptionProps) => (
  <PlainButton
    aria-pressed={on}
    className={cn(
      'flex w-full items-center gap-3 rounded-card p-3.5 text-start transition duration-200 ease-kv active:scale-[0.98]',
      on ? 'edge-active bg-brand-soft' : 'inset-ring inset-ring-line bg-fill shadow-fill',
    )}
    feel="select"
    onClick={onClick}
  >
    <IconTile className={cn('size-11', on && 'bg-tone-fill text-on-tone')}>{icon}</IconTile>
    <span className="min-w-0 flex-1">
      <span className="h3 block">{title}</span>
      <span className="tiny block text-pretty text-ink-muted leading-[1.7]">{sub}</span>
    </span>
    {on && <Check size={20} aria-hidden="true" className="shrink-0 text-brand" />}
  </PlainButton>
)
