import type { ReactNode } from 'react'
import { ListRow } from '#/ui/kit/ListRow'

interface GameMenuRowProps {
  icon: ReactNode
  label: string
  hint?: string
  danger?: boolean
  onClick: () => void
}

/** Something that one can do in a match: a row of a `ListGroup` in its sheets. */
export const GameMenuRow = ({ label, ...row }: GameMenuRowProps) => <ListRow {...row} title={label} chevron={false} />
