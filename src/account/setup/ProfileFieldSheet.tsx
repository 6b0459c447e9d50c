import type { ReactNode } from 'react'
import { Sheet } from '#/ui/kit/Sheet'

const TALL = [0.9]

interface ProfileFieldSheetProps {
  open: boolean
  onClose: () => void
  title: string
  children: ReactNode
}

/** One field of the profile with room to choose in: a birthday, interests, a city. */
export const ProfileFieldSheet = ({ children, ...sheet }: ProfileFieldSheetProps) => (
  <Sheet {...sheet} detents={TALL}>
    <div className="pb-2">{children}</div>
  </Sheet>
)
