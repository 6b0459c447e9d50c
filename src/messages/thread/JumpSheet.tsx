import { useLocale, useT } from '#/core/i18n/hooks'
import type { ChatMessage } from '#/messages/records'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { firstOfDays } from './gestures'
import { dayLabel } from './timeLabels'

interface JumpSheetProps {
  open: boolean
  /** Oldest first. */
  messages: readonly ChatMessage[]
  now: number
  onClose: () => void
  /** Receives the id of a day's first message. */
  onJump: (messageId: string) => void
}

/** Lists the days of a conversation, newest first. */
export function JumpSheet({ open, messages, now, onClose, onJump }: JumpSheetProps) {
  const t = useT()
  const locale = useLocale()
  const days = open ? firstOfDays(messages).reverse() : []
  return (
    <Sheet open={open} onClose={onClose} title={t('chat.jump.title')} tone="grouped">
      <ListGroup>
        {days.map(({ id, at }) => (
          <ListRow key={id} title={dayLabel(at, now, locale)} onClick={() => onJump(id)} />
        ))}
      </ListGroup>
    </Sheet>
  )
}
