import { perUserMemory } from '#/core/storage/persistedStore'
import { rethrowBug } from '#/lib/rethrowBug'
import { attachReplies, type ChatMessage, type KnownThread } from '#/messages/records'
import { deleteIfWithdrawn, eraseMessage, withChange } from '../change/messageChanges'
import { withReaction } from '../change/reactions'
import { deletedUpTo } from '../deletedThreads'
import { showStored } from '../send/sendMessages'
import { threadById } from '../threads'
import { serverId } from './merge'

/** By id: messages as an event has changed them, and when. A page that was requested earlier may have an older copy. */
const changed = perUserMemory(() => new Map<string, { message: ChatMessage; at: number }>())

/** When a friend deletes an unanswered invitation to a game, this phone declines it. The server would still let the user accept it. */
function declineIfDeleted(threadId: number, { id, deleted }: ChatMessage): void {
  if (!deleted) return
  const { messages = [] } = threadById(threadId) ?? {}
  const card = messages.find((message) => message.id === id)
  const inviteId = card?.game?.inviteId
  const isAnswered = messages.some(({ game }) => game?.inviteId === inviteId && game?.state !== 'invite')
  if (!card || card.mine || inviteId === undefined || isAnswered) return
  void import('#/games/platform/rooms/inviteCalls').then(({ declineGameInvite }) => declineGameInvite(inviteId)).catch(rethrowBug)
}

/**
 * Here the server's messages meet the user's changes: every page of messages and every event passes through this function. It returns them
 * as the user should see them: withdrawn ones as deleted, and all with the changes that they may lack.
 */
export function acceptMessages(threadId: number, copies: readonly ChatMessage[], requestedAt: number): ChatMessage[] {
  return copies.map((copy) => {
    const event = changed().get(copy.id)
    // Nothing follows a deletion.
    const isNewer = event && event.at >= requestedAt && !copy.deleted
    const { message, at } = isNewer ? event : { message: copy, at: requestedAt }
    if (deleteIfWithdrawn(threadId, message)) return eraseMessage(message)
    declineIfDeleted(threadId, message)
    showStored(threadId, message)
    return withReaction(withChange(message, at), at)
  })
}

/** The same for a message that has been edited, deleted or reacted to. */
export function acceptChange(threadId: number, message: ChatMessage): ChatMessage[] {
  changed().set(message.id, { message, at: performance.now() })
  return acceptMessages(threadId, [message], performance.now())
}

/** The same for a page, or a conversation with its newest page. Messages that the user has deleted with the conversation don't exist. */
export function acceptPage<Page extends Pick<KnownThread, 'messages' | 'older'> & { requestedAt: number }>(
  threadId: number,
  page: Page,
): Page {
  const upTo = deletedUpTo(threadId) ?? -1
  const isLeft = (message: ChatMessage) => serverId(message) > upTo
  const messages = acceptMessages(threadId, page.messages, page.requestedAt).filter(isLeft)
  return { ...page, messages: attachReplies(messages), older: page.messages.every(isLeft) ? page.older : null }
}
