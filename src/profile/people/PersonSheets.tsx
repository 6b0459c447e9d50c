import { useBlocksStore } from '#/people/blocksStore'
import type { Person } from '#/people/person'
import { GiftSheet } from '#/rewards/gifts/GiftSheet'
import { ReportSheet } from '#/safety/reports/ReportSheet'
import { usePick } from '#/ui/i18n/hooks'

/** A gift for them, perhaps one that is chosen already; or a report about them. */
export type OverPerson = { gift: string | null } | 'report' | null

interface PersonSheetsProps {
  person: Person
  open: OverPerson
  onClose: () => void
  /** The person wants to see no more of them. */
  onBlock: () => void
  /** The sheet that blocked them has closed. */
  onBlocked?: () => void
}

/** What opens over somebody's profile. */
export function PersonSheets({ person, open, onClose, onBlock, onBlocked }: PersonSheetsProps) {
  const pick = usePick()
  const giving = open && open !== 'report'
  return (
    <>
      <GiftSheet
        open={!!giving}
        onClose={onClose}
        to={String(person.id)}
        toName={pick(person.name)}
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
