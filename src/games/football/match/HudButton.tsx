import type { ReactNode } from 'react'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'

interface HudButtonProps {
  label: string
  icon: ReactNode
  onClick: () => void
}

/** A square button beside the pitch. */
export const HudButton = ({ label, icon, onClick }: HudButtonProps) => (
  <PlainButton aria-label={label} className="fm-key" feel="select" onClick={onClick}>
    {icon}
  </PlainButton>
)
