import type { ReactNode } from 'react'
import { ListRow } from '#/ui/kit/lists/ListRow'

interface GameMenuRowProps {
  icon: ReactNode
  label: string
  hint?: string
  danger?: boolean
  onClick: () => void
}

/** An action during a match, as a row of a `ListGroup` in a sheet. */
export const GameMenuRow = ({ label, ...row }: GameMenuRowProps) => <ListRow {...row} title={label} chevron={false} />
