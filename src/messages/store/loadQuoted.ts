import { sharedRead } from '#/core/net/sharedRead'
import { attachReplies } from '#/messages/records'
import { fetchMessagesPage } from './chatApi'
import { chatUser } from './chatUser'
import { useMessages } from './messagesStore'
import { deletedUpTo } from './threadWishes'

/** Loads a message that is older than the loaded ones, and quotes it in the replies to it. */
export const loadQuoted = sharedRead(async (threadId: number, messageId: string): Promise<void> => {
  if (chatUser() < 0 || Number(messageId) <= (deletedUpTo(threadId) ?? 0)) return
  const { messages } = await fetchMessagesPage(threadId, chatUser(), null, { limit: 1, before: Number(messageId) + 1 })
  const quoted = messages.filter(({ id }) => id === messageId)
  if (!quoted.length) return
  useMessages.setState(({ threads }) => ({
    threads: threads.map((thread) => (thread.id === threadId ? { ...thread, messages: attachReplies(thread.messages, quoted) } : thread)),
  }))
})
