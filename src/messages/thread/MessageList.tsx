import { Fragment, memo, useRef, useState } from 'react'
import { dayKey } from '#/core/clock/dayKey'
import { useLocale } from '#/core/i18n/hooks'
import type { ChatMessage } from '#/messages/records'
import { useNear } from '#/ui/kit/lists/useNear'
import { chunkStarts, rowKey, splitIntoChunks } from './chunks'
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

/** All messages, day by day. They are laid out from left to right in both languages, so that the user's own are always on the right. */
export function MessageList({ messages, now, channel = false, support = false }: MessageListProps) {
  const shown = messages.filter(isShown)
  const [known, setKnown] = useState<ReadonlySet<string>>(new Set())
  const starts = chunkStarts(shown, known)
  if (starts !== known) setKnown(starts)
  const openGame = shown.findLast(({ game }) => game)?.id ?? null
  const stretches = splitIntoChunks(shown, starts)
  return stretches.map((stretch, k) => (
    <Stretch
      key={rowKey(stretch[0]!)}
      messages={stretch}
      before={stretches[k - 1]?.at(-1)}
      next={stretches[k + 1]?.[0]}
      isEnd={k >= stretches.length - 2}
      openGame={stretch.some(({ id }) => id === openGame) ? openGame : null}
      today={dayKey(now)}
      now={now}
      channel={channel}
      support={support}
    />
  ))
}

interface StretchProps extends Required<MessageListProps> {
  /** Key of the current day, on which the labels of days depend. */
  today: string
  /** The messages directly above and below this stretch. */
  before: ChatMessage | undefined
  next: ChatMessage | undefined
  isEnd: boolean
  openGame: string | null
}

const ROW_PX = 62

/** Ignores `now`, because the labels depend only on the day. */
const isSameStretch = (one: StretchProps, other: StretchProps) =>
  (Object.keys(one) as (keyof StretchProps)[]).every((name) => name === 'now' || name === 'messages' || one[name] === other[name]) &&
  one.messages.length === other.messages.length &&
  one.messages.every((message, k) => message === other.messages[k])

/**
 * Some consecutive messages. Far from the visible ones it renders only an empty box of the same height, so that a long conversation is as
 * fast as a short one.
 */
const Stretch = memo(function Stretch({ messages, before, next, isEnd, openGame, now, channel, support }: StretchProps) {
  const locale = useLocale()
  const box = useRef<HTMLDivElement>(null)
  const room = useNear(box, { always: isEnd, guess: messages.length * ROW_PX })
  if (room !== null) return <div ref={box} style={{ height: room }} data-holds={messages.map(({ id }) => id).join(' ')} />
  return (
    <div ref={box}>
      {messages.map((message, k) => {
        const [above, below] = [messages[k - 1] ?? before, messages[k + 1] ?? next]
        const { id, at, system, notice } = message
        const isNewDay = !above || dayKey(above.at) !== dayKey(at)
        return (
          <Fragment key={rowKey(message)}>
            {isNewDay && <DayChip label={dayLabel(at, now, locale)} />}
            {system && <SystemLine id={id} line={system} />}
            {notice && <NoticeCard message={message} card={notice} channel={channel} />}
            {isBubble(message) && (
              <MessageBubble
                message={message}
                first={!above || !isBubble(above) || !isSameRun(above, message)}
                last={!below || !isSameRun(message, below)}
                fresh={!below}
                openGame={openGame === id}
                service={support && !message.mine}
                channel={channel}
              />
            )}
          </Fragment>
        )
      })}
    </div>
  )
}, isSameStretch)
