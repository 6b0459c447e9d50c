import { dedupe } from '#/core/net/dedupe'
import { acceptMessages } from './acceptMessages'
import { fetchMessage } from './chatApi'
import { chatUserId } from './chatUserId'
import { deletedUpTo } from './deletedThreads'
import { replaceMessage } from './merge'
import { changeThread } from './threads'

/** Loads a message that is older than the loaded ones, and quotes it in the replies to it. */
export const loadQuoted = dedupe(async (threadId: number, messageId: string): Promise<void> => {
  if (chatUserId() < 0 || Number(messageId) <= (deletedUpTo(threadId) ?? 0)) return
  const quoted = await fetchMessage(threadId, messageId, chatUserId())
  if (!quoted) return
  for (const message of acceptMessages(threadId, [quoted])) changeThread(threadId, (thread) => replaceMessage(thread, message))
})
