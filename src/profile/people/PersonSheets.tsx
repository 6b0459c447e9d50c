import { useBlocksStore } from '#/people/blocksStore'
import type { Person } from '#/people/person'
import { GiftSheet } from '#/rewards/gifts/GiftSheet'
import { ReportSheet } from '#/safety/reports/ReportSheet'

/** The gift sheet, perhaps with a preselected gift, or the report sheet. */
export type OverPerson = { gift: string | null } | 'report' | null

interface PersonSheetsProps {
  person: Person
  open: OverPerson
  onClose: () => void
  /** Blocks the person. */
  onBlock: () => void
  /** Called after the sheet has closed, if the person was blocked there. */
  onBlocked?: () => void
}

/** The sheets that open above a person's profile. */
export function PersonSheets({ person, open, onClose, onBlock, onBlocked }: PersonSheetsProps) {
  const giving = open && open !== 'report'
  return (
    <>
      <GiftSheet
        open={!!giving}
        onClose={onClose}
        to={String(person.id)}
        toName={person.name}
        toPhoto={person.photos[0]}
        toAvatar={person.fallback}
        initial={giving ? open.gift : null}
      />
      <ReportSheet
        target={open === 'report' ? { key: `u${person.id}`, name: person.name, kind: 'person' } : null}
        onClose={onClose}
        onBlock={onBlock}
        onDone={() => {
          onClose()
          if (useBlocksStore.getState().ids.includes(person.id)) onBlocked?.()
        }}
      />
    </>
  )
}
