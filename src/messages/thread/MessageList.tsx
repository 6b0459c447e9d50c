import { Fragment } from 'react'
import { dayKey } from '#/lib/dayKey'
import type { ChatMessage } from '#/messages/records'
import { useLocale } from '#/ui/i18n/hooks'
import { isSameRun, isShown } from './gestures'
import { DayChip, SystemLine } from './ListLines'
import { MessageBubble } from './MessageBubble'
import { NoticeCard } from './NoticeCard'
import { dayLabel } from './timeLabels'

interface MessageListProps {
  /** Oldest first. */
  messages: readonly ChatMessage[]
  now: number
  channel?: boolean
  support?: boolean
}

const isBubble = ({ system, notice }: ChatMessage) => !system && !notice

/** What was said, day by day. It runs from the left in both languages, so that one's own words are always on the right. */
export function MessageList({ messages, now, channel = false, support = false }: MessageListProps) {
  const locale = useLocale()
  const shown = messages.filter(isShown)
  const lastGame = shown.findLast(({ game }) => game)
  const openInvite = lastGame?.game?.state === 'invite' ? lastGame.id : null
  return shown.map((message, k) => {
    const [before, next] = [shown[k - 1], shown[k + 1]]
    const { id, clientId = id, at, system, notice } = message
    const isNewDay = !before || dayKey(before.at) !== dayKey(at)
    return (
      <Fragment key={clientId}>
        {isNewDay && <DayChip label={dayLabel(at, now, locale)} />}
        {system && <SystemLine line={system} />}
        {notice && <NoticeCard message={message} card={notice} channel={channel} />}
        {isBubble(message) && (
          <MessageBubble
            message={message}
            first={!before || !isBubble(before) || !isSameRun(before, message)}
            last={!next || !isSameRun(message, next)}
            fresh={!next}
            openInvite={openInvite === id}
            service={support && !message.mine}
          />
        )}
      </Fragment>
    )
  })
}
