import { ArrowDown } from 'lucide-react'
import { useToday } from '#/core/clock/useNow'
import { useDir, useNum, useT } from '#/core/i18n/hooks'
import type { ChatThread } from '#/messages/records'
import { canWriteIn } from '#/messages/store/change/messageActions'
import { useCapLeft, useMessages } from '#/messages/store/messagesStore'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { Count } from '#/ui/kit/text/Count'
import { FirstMessage } from './FirstMessage'
import { MessageList } from './MessageList'
import { moveAmongMessages } from './messageKeys'
import { PeerBubble } from './PeerBubble'
import { ThreadSkeleton } from './ThreadSkeleton'
import { useThreadTools } from './threadTools'
import type { useNewestPage } from './useNewestPage'
import type { useThreadScroll } from './useThreadScroll'

interface ThreadMessagesProps {
  thread: ChatThread
  page: ReturnType<typeof useNewestPage>
  scroll: ReturnType<typeof useThreadScroll>
}

const hasMessages = (thread: ChatThread) => thread.messages.some(({ kind, deleted }) => kind !== 'system' && !deleted)

/** The scrolling part of a conversation: its messages, or suggestions for the first one. */
export function ThreadMessages({ thread, page, scroll }: ThreadMessagesProps) {
  const t = useT()
  const num = useNum()
  const dir = useDir()
  const { id, person, messages, unread, official = false, support = false } = thread
  const { view } = useThreadTools()
  const activity = useMessages((state) => state.activity[id])
  const messagesLeft = useCapLeft()
  const now = useToday()
  const { scroller, column, isLoading, isAtEnd, scrollToEnd } = scroll

  const isEmpty = !hasMessages(thread)
  const waits = isEmpty && page.state !== 'ready' && thread.last !== undefined
  const isNew = isEmpty && !waits && !support && canWriteIn(thread)
  return (
    <div className="relative mx-auto min-h-0 w-full max-w-160 flex-1">
      {isLoading && (
        <span className="absolute inset-x-0 top-[calc(var(--kv-safe-top)+84px)] z-10 grid place-items-center text-ink-muted">
          <Spinner size={18} />
        </span>
      )}
      <div ref={scroller} className="thread-list absolute inset-0">
        <div ref={column} dir="ltr" role="log" className="flex min-h-full flex-col justify-end" onKeyDown={moveAmongMessages}>
          {page.state === 'loading' && waits && <ThreadSkeleton label={t('chat.page.loading')} />}
          {page.state === 'failed' && waits && (
            <div dir={dir} className="my-auto">
              <OfflineState onRetry={page.retry} />
            </div>
          )}
          {!waits && <MessageList messages={messages} now={now} channel={official} support={support} />}
          {isNew && (
            // Scrolls by itself, so that it begins with the photo. The list begins at its end.
            <div
              dir={dir}
              className="scrollbar-none flex flex-[1_1_0px] touch-pan-y flex-col overflow-y-auto [mask-image:linear-gradient(transparent,black_14px)]"
            >
              <FirstMessage
                person={person}
                mayWrite={messagesLeft > 0}
                onPick={view.getState().changeText}
                onPlay={() => view.getState().openSheet({ kind: 'game', person })}
              />
            </div>
          )}
          {activity && <PeerBubble key={activity} activity={activity} />}
        </div>
      </div>
      {!isAtEnd && (
        <PlainButton
          aria-label={unread ? t('chat.toNew', { n: num(unread) }) : t('chat.toBottom')}
          className="glass absolute end-3.5 bottom-3.5 z-10 grid size-11 place-items-center rounded-full text-ink-muted transition active:scale-90"
          feel="select"
          onClick={scrollToEnd}
        >
          <ArrowDown size={20} />
          <Count value={unread} tone="love" className="absolute -top-1.5" />
        </PlainButton>
      )}
    </div>
  )
}
