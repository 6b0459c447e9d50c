import type { ReactNode } from 'react'
import { ListGroup } from '../lists/ListGroup'
import { ListRow } from '../lists/ListRow'
import type { Tone } from '../tones'
import { Sheet } from './Sheet'

export interface Action {
  label: string
  hint?: string
  icon?: ReactNode
  tone?: Tone
  danger?: boolean
  disabled?: boolean
  /** Runs after the sheet has been told to close, so it may open the next one. */
  onPress: () => unknown
}

interface ActionSheetProps {
  open: boolean
  onClose: () => void
  /** The heading, and the sheet's name for screen readers. */
  title: string
  /** Falsy entries are skipped. */
  actions: readonly (Action | false | null | undefined)[]
  /** Shown above the actions: the person or thing to which they apply. */
  children?: ReactNode
}

/** A list of actions. Destructive ones come last, on a separate card. */
export function ActionSheet({ open, onClose, title, actions, children }: ActionSheetProps) {
  const offered = actions.filter((action) => !!action)
  const groups = [offered.filter(({ danger }) => !danger), offered.filter(({ danger }) => danger)].filter((group) => group.length > 0)
  return (
    <Sheet open={open} onClose={onClose} title={title} tone="grouped">
      <div className="flex flex-col gap-3">
        {children}
        {groups.map((group) => (
          <ListGroup key={group[0]!.label}>
            {group.map(({ label, onPress, ...look }) => (
              <ListRow
                key={label}
                {...look}
                title={label}
                chevron={false}
                onClick={() => {
                  onClose()
                  onPress()
                }}
              />
            ))}
          </ListGroup>
        ))}
      </div>
    </Sheet>
  )
}
