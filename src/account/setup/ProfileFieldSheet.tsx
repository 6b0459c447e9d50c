import type { ReactNode } from 'react'
import { Sheet } from '#/ui/kit/Sheet'

const TALL = [0.9]

interface ProfileFieldSheetProps {
  open: boolean
  onClose: () => void
  title: string
  /** Its content begins with a heading of its own. There is much to choose from, so the sheet is tall from the start. */
  headed?: boolean
  children: ReactNode
}

/** One field of the profile with room to choose in: a birthday, interests, a city. */
export const ProfileFieldSheet = ({ children, headed, ...sheet }: ProfileFieldSheetProps) => (
  <Sheet {...sheet} detents={headed ? TALL : undefined} header={headed ? null : undefined}>
    <div className="pb-2">{children}</div>
  </Sheet>
)
