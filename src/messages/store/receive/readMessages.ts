import { dedupe } from '#/core/net/request/dedupe'
import { rethrowBug } from '#/lib/rethrowBug'
import { fetchConversation, fetchMessage, fetchMessagesPage } from '../chatApi'
import { chatUserId } from '../chatUserId'
import { deletedUpTo } from '../deletedThreads'
import { addThread } from '../list/applyList'
import { changeThread, threadById } from '../threads'
import { acceptMessages, acceptPage } from './acceptMessages'
import { currentConnection, hasEveryMessage, isReadSince, noteFullyRead } from './continuity'
import { mergePage, newestServerId, oldestServerId, prependOlder, renewOlder, replaceMessage } from './merge'

const messagesOf = (id: number) => threadById(id)?.messages ?? []

const fetchPage = (id: number, options?: Parameters<typeof fetchMessagesPage>[3]) =>
  fetchMessagesPage(id, chatUserId(), threadById(id)?.theirReadUpTo ?? null, options)

/** A request from before a disconnect may miss later messages, so requests are shared only within one connection. */
const readNewest = dedupe(async (id: number, connection: number): Promise<boolean> => {
  if (!threadById(id) || chatUserId() < 0) return false
  const newestAsked = newestServerId(messagesOf(id))
  const isFirst = !isReadSince(id)
  try {
    const page = acceptPage(id, await fetchPage(id))
    noteFullyRead(id, connection)
    changeThread(id, (thread) => mergePage(thread, page, { newestAsked, isWhole: hasEveryMessage(id) }))
    // If that fails, the next call tries again.
    if (isFirst) void rereadOlder(id, oldestServerId(page.messages)).catch(() => noteFullyRead(id, -1))
    return true
  } catch (error) {
    rethrowBug(error)
    return false
  }
})
/** Loads the newest messages of a conversation. Returns false if that fails. */
export const syncThread = (id: number): Promise<boolean> => readNewest(id, currentConnection())

/**
 * Rereads the messages on this phone that are older than the newest page, and quoted ones that aren't loaded. Some may have been edited or
 * deleted while the phone was disconnected.
 */
async function rereadOlder(id: number, newest: number): Promise<void> {
  for (let before = newest; oldestServerId(messagesOf(id)) && oldestServerId(messagesOf(id)) < before; ) {
    const page = acceptPage(id, await fetchPage(id, { limit: 100, before }))
    const upTo = before
    changeThread(id, (thread) => renewOlder(thread, page, upTo))
    before = page.older === null ? 0 : oldestServerId(page.messages)
  }
  const here = new Set(messagesOf(id).map((message) => message.id))
  const quoted = new Set(
    messagesOf(id).flatMap(({ replyTo, replyToId }) => (replyTo?.text && replyToId && !here.has(replyToId) ? replyToId : [])),
  )
  for (const messageId of quoted) await loadQuoted(id, messageId)
}

/** Loads a message that is older than the loaded ones, and quotes it in the replies to it. */
export const loadQuoted = dedupe(async (threadId: number, messageId: string): Promise<void> => {
  if (chatUserId() < 0 || Number(messageId) <= (deletedUpTo(threadId) ?? 0)) return
  const requestedAt = performance.now()
  const quoted = await fetchMessage(threadId, messageId, chatUserId())
  if (!quoted) return
  for (const message of acceptMessages(threadId, [quoted], requestedAt)) changeThread(threadId, (thread) => replaceMessage(thread, message))
})

/** Whether there are messages before the oldest one here. */
export const hasOlder = (id: number): boolean => chatUserId() >= 0 && threadById(id)?.older !== null && oldestServerId(messagesOf(id)) > 0

/** Loads the messages before the oldest one here. Returns whether there were any. */
export const loadOlder = dedupe(async (id: number): Promise<boolean> => {
  if (!hasOlder(id)) return false
  const oldest = oldestServerId(messagesOf(id))
  try {
    const page = await fetchPage(id, { cursor: threadById(id)?.older, before: oldest })
    // Meanwhile a newer page may have replaced the messages that these would join.
    if (oldestServerId(messagesOf(id)) !== oldest) return false
    const accepted = acceptPage(id, page)
    changeThread(id, (now) => prependOlder(now, accepted))
    return oldestServerId(messagesOf(id)) < oldest
  } catch (error) {
    rethrowBug(error)
    return false
  }
})

/** Looks for a conversation on the phone and on the server. False: it doesn't exist. Throws if there is no response. */
export const findThread = async (id: number): Promise<boolean> => !!threadById(id) || fetchThread(id)
/** Makes sure that a conversation is loaded. Returns false if that isn't possible. */
export const ensureThread = (id: number): Promise<boolean> => findThread(id).catch(() => false)

const fetchThread = dedupe(async (id: number): Promise<boolean> => {
  if (chatUserId() < 0) return false
  const connection = currentConnection()
  const requestedAt = performance.now()
  const thread = await fetchConversation(id, chatUserId())
  if (!thread) return false
  // If it has arrived in another way meanwhile, this page isn't used.
  if (!threadById(id)) noteFullyRead(id, connection)
  addThread(thread, requestedAt)
  return true
})
