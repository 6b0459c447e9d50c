import { dedupe } from '#/core/net/dedupe'
import { fetchMessage } from './chatApi'
import { chatUserId } from './chatUserId'
import { replaceMessage } from './merge'
import { useMessages } from './messagesStore'
import { deletedUpTo } from './threadChanges'

/** Loads a message that is older than the loaded ones, and quotes it in the replies to it. */
export const loadQuoted = dedupe(async (threadId: number, messageId: string): Promise<void> => {
  if (chatUserId() < 0 || Number(messageId) <= (deletedUpTo(threadId) ?? 0)) return
  const quoted = await fetchMessage(threadId, messageId, chatUserId())
  if (!quoted) return
  useMessages.setState(({ threads }) => ({
    threads: threads.map((thread) => (thread.id === threadId ? replaceMessage(thread, quoted) : thread)),
  }))
})
