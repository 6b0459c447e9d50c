import { Check } from 'lucide-react'
import { avatarArt, avatarLook } from '#/ui/identity/avatars'
import { EmptyFace } from '#/ui/identity/EmptyFace'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'

interface GenderChipProps {
  /** An avatar's id. */
  face: string | null
  label: string
  on: boolean
  onClick: () => void
}

export const GenderChip = ({ face, label, on, onClick }: GenderChipProps) => (
  <PlainButton
    aria-pressed={on}
    className={cn(
      'small relative flex min-h-22 flex-col items-center justify-center gap-1 rounded-card px-2 py-2.5 text-center font-medium leading-tight transition duration-200 ease-kv active:scale-95',
      on ? 'edge-active bg-brand-soft text-brand' : 'inset-ring inset-ring-line bg-fill text-ink-muted shadow-fill',
    )}
    feel="select"
    onClick={onClick}
  >
    <span className="relative grid size-11 place-items-center overflow-hidden rounded-full" style={{ background: avatarLook(face).ground }}>
      {face ? <img src={avatarArt(face, 'tile') ?? ''} alt="" draggable={false} className="size-full object-cover" /> : <EmptyFace />}
    </span>
    {label}
    {on && (
      <span className="absolute end-2 top-2 grid size-4.5 place-items-center rounded-full bg-brand text-on-brand">
        <Check size={12} strokeWidth={3} aria-hidden="true" />
      </span>
    )}
  </PlainButton>
)
