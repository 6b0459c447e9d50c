import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { threadWith, useMessages } from '#/messages/store/messagesStore'
import { Avatar } from '#/ui/identity/Avatar'
import { Button } from '#/ui/kit/buttons/Button'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { ReportPersonButton } from '../reports/ReportPersonButton'
import type { BlockedPerson } from './blockedPeople'
import { unblockUser } from './blockUser'

/** A blocked person, with buttons to report and to unblock them. Opens the conversation with them, if there is one. */
export function BlockedRow({ person }: { person: BlockedPerson }) {
  const { id, name, avatar } = person
  const t = useT()
  const navigate = useNavigate()
  const thread = useMessages(({ threads }) => threadWith(threads, id))
  return (
    <ListRow
      // Proof for a report may be there.
      onClick={thread && (() => navigate(`/messages/${thread.id}`))}
      lead={<Avatar src={avatar} size={38} />}
      title={name}
      trailing={
        <span className="flex items-center gap-1">
          <ReportPersonButton person={person} size="sm" />
          <Button
            size="sm"
            onClick={() => {
              haptic('select')
              unblockUser(id)
            }}
          >
            {t('privacy.unblock')}
          </Button>
        </span>
      }
    />
  )
}
