/*
 * Draws a pill-shaped button with an icon beside its label; several of them in one flex row share
 * its width, because each has flex-1.
 */
import type { ReactNode } from 'react'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'

interface ViewerActionProps {
  icon: ReactNode
  label: string
  onClick: () => void
}

export const ViewerAction = ({ icon, label, onClick }: ViewerActionProps) => (
  <PlainButton
    className="small flex min-h-12 flex-1 items-center justify-center gap-2 rounded-full bg-white/14 font-bold text-white transition duration-150 active:scale-95"
    feel="select"
    onClick={onClick}
  >
    {icon}
    {label}
  </PlainButton>
)
