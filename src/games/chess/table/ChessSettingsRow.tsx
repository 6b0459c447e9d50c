import type { ReactNode } from 'react'
import { ListRow } from '#/ui/kit/lists/ListRow'

interface ChessSettingsRowProps {
  label: string
  icon?: ReactNode
  children: ReactNode
}

/** A row of a settings sheet: a label and its control. */
export const ChessSettingsRow = ({ label, icon, children }: ChessSettingsRowProps) => (
  <ListRow icon={icon} title={label} trailing={children} />
)
