import type { ReactNode } from 'react'
import { ListRow } from '#/ui/kit/ListRow'

interface ChessSettingsRowProps {
  label: string
  icon?: ReactNode
  children: ReactNode
}

/** A line of a settings sheet: what it is, and its control. */
export const ChessSettingsRow = ({ label, icon, children }: ChessSettingsRowProps) => (
  <ListRow icon={icon} title={label} trailing={children} />
)
