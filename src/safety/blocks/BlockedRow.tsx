import { haptic } from '#/core/device/haptics'
import { usePick, useT } from '#/ui/i18n/hooks'
import { Avatar } from '#/ui/identity/Avatar'
import { Button } from '#/ui/kit/Button'
import { ListRow } from '#/ui/kit/ListRow'
import type { BlockedPerson } from './blockedPeople'
import { unblockUser } from './blockUser'

/** A blocked person, with a button to unblock them. */
export function BlockedRow({ person: { id, name, avatar } }: { person: BlockedPerson }) {
  const t = useT()
  const pick = usePick()
  return (
    <ListRow
      lead={<Avatar src={avatar} size={38} />}
      title={pick(name)}
      trailing={
        <Button
          size="sm"
          onClick={() => {
            haptic('select')
            unblockUser(id)
          }}
        >
          {t('privacy.unblock')}
        </Button>
      }
    />
  )
}
