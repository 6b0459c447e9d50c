import type { ReactNode } from 'react'
import { haptic } from '#/core/device/haptics'

interface HudButtonProps {
  label: string
  icon: ReactNode
  onClick: () => void
}

/** A square button beside the pitch. */
export const HudButton = ({ label, icon, onClick }: HudButtonProps) => (
  <button
    type="button"
    aria-label={label}
    className="fm-key"
    onClick={() => {
      haptic('select')
      onClick()
    }}
  >
    {icon}
  </button>
)
