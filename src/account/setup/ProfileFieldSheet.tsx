import type { ReactNode } from 'react'
import { Sheet } from '#/ui/kit/sheets/Sheet'

const TALL = [0.9]

interface ProfileFieldSheetProps {
  open: boolean
  onClose: () => void
  title: string
  /** The content has its own heading and many options, so the sheet opens at full height. */
  headed?: boolean
  children: ReactNode
}

/** A sheet for one profile field: date of birth, interests or city. */
export const ProfileFieldSheet = ({ children, headed, ...sheet }: ProfileFieldSheetProps) => (
  <Sheet {...sheet} detents={headed ? TALL : undefined} header={headed ? null : undefined}>
    <div className="pb-2">{children}</div>
  </Sheet>
)
