import { sharedRead } from '#/core/net/sharedRead'
import { fetchMessage } from './chatApi'
import { chatUser } from './chatUser'
import { replaceMessage } from './merge'
import { useMessages } from './messagesStore'
import { deletedUpTo } from './threadWishes'

/** Loads a message that is older than the loaded ones, and quotes it in the replies to it. */
export const loadQuoted = sharedRead(async (threadId: number, messageId: string): Promise<void> => {
  if (chatUser() < 0 || Number(messageId) <= (deletedUpTo(threadId) ?? 0)) return
  const quoted = await fetchMessage(threadId, messageId, chatUser())
  if (!quoted) return
  useMessages.setState(({ threads }) => ({
    threads: threads.map((thread) => (thread.id === threadId ? replaceMessage(thread, quoted) : thread)),
  }))
})
