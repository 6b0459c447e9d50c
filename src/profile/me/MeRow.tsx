import type { ReactNode } from 'react'
import { Card } from '#/ui/kit/Card'
import { ListRow } from '#/ui/kit/lists/ListRow'

interface MeRowProps {
  lead: ReactNode
  title: string
  hint?: ReactNode
  value?: ReactNode
  onOpen: () => void
}

/** A card with a single row that opens something. */
export const MeRow = ({ lead, title, hint, value, onOpen }: MeRowProps) => (
  <Card>
    <ListRow lead={lead} title={title} hint={hint} value={value} onClick={onOpen} className="min-h-17 px-3.5" />
  </Card>
)
