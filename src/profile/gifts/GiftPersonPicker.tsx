import { useT } from '#/core/i18n/hooks'
import { useShareTargets } from '#/messages/useShareTargets'
import { PeoplePicker } from '#/people/PeoplePicker'
import type { Person } from '#/people/person'
import { Sheet } from '#/ui/kit/sheets/Sheet'

interface GiftPersonPickerProps {
  open: boolean
  onClose: () => void
  onPick: (person: Person) => void
}

/** Lets the user choose one of their friends or chat partners. */
export function GiftPersonPicker({ open, onClose, onPick }: GiftPersonPickerProps) {
  const t = useT()
  const { people, ...source } = useShareTargets(open)
  return (
    <Sheet open={open} onClose={onClose} title={t('gift.pickPerson')} detents={[0.62, 0.94]}>
      <PeoplePicker people={people} source={source} others="friends" onPick={onPick} />
    </Sheet>
  )
}
