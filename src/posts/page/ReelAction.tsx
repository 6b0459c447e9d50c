import { type ReactNode, useState } from 'react'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'

interface ReelActionProps {
  label: string
  /** How often users have done this. */
  value?: ReactNode
  active?: boolean
  disabled?: boolean
  onClick: () => void
  children: ReactNode
}

/** A button for an action on the visible post, such as like, comment or send. */
export function ReelAction({ label, value, active, disabled, onClick, children }: ReelActionProps) {
  const [was, setWas] = useState(active)
  const [catches, setCatches] = useState(0)
  if (active !== was) {
    setWas(active)
    if (active) setCatches(catches + 1)
  }
  return (
    <PlainButton
      aria-label={label}
      aria-description={value ? String(value) : undefined}
      aria-pressed={active}
      disabled={disabled}
      className="hit flex h-12 min-w-7 shrink-0 items-center justify-center gap-1.5 transition active:scale-90 disabled:opacity-45"
      onClick={onClick}
    >
      <span key={catches} className={cn('grid', active && 'text-love', catches > 0 && 'reel-catch')}>
        {children}
      </span>
      {value && <b className="small tabular-nums">{value}</b>}
    </PlainButton>
  )
}
