/*
 * Draws one won prize as a row with icon, title and optional note. Whether `onPress` is given
 * decides its form: the same content goes into a button with a chevron or into a plain div.
 */
import { ChevronRight } from 'lucide-react'
import type { ReactNode } from 'react'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'

interface PrizeTileProps {
  icon: ReactNode
  title: string
  note?: string
  /** The background of the icon. */
  plate?: string
  /** Highlights the best of several prizes. */
  lead?: boolean
  onPress?: () => void
}

/** One won prize. */
export function PrizeTile({ icon, title, note, plate = 'var(--kv-surface-2)', lead = false, onPress }: PrizeTileProps) {
  // Shared by both forms, so a tile keeps its size and highlight whether or not it can be pressed.
  const look = cn(
    'flex min-h-15 w-full items-center gap-3 rounded-card bg-fill px-3 py-2 text-start',
    lead && 'inset-ring-2 inset-ring-gold-metal/70',
  )
  const content = (
    <>
      <span className="grid size-11 shrink-0 place-items-center rounded-[14px]" style={{ background: plate }}>
        {icon}
      </span>
      <span className="min-w-0 flex-1">
        <b className="h3 block truncate">{title}</b>
        {note && <span className="tiny block text-ink-muted">{note}</span>}
      </span>
      {onPress && <ChevronRight size={18} aria-hidden="true" className="mirror shrink-0 text-ink-muted" />}
    </>
  )
  // Without a handler there must be no button, or keyboards and screen readers would offer an
  // action that does nothing.
  if (!onPress) return <div className={look}>{content}</div>
  return (
    <PlainButton className={look} feel="select" onClick={onPress}>
      {content}
    </PlainButton>
  )
}
