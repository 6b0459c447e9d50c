import type { ChatMessage } from '#/messages/records'
import { withChanges } from './changes'
import { deletedUpTo } from './deletedThreads'
import { serverId } from './merge'
import { withReactions } from './reactions'
import { noteArrived } from './sendQueue'
import { deleteIfWithdrawn } from './withdrawn'

/**
 * Here the server's messages meet the user's changes: every page of messages and every event passes through this function. It returns them
 * as the user should see them, without withdrawn and deleted ones, and with the edits and reactions that the server didn't have yet.
 */
export function acceptMessages(threadId: number, copies: readonly ChatMessage[], askedAt = performance.now()): ChatMessage[] {
  const upTo = deletedUpTo(threadId) ?? -1
  const left = copies.filter((message) => serverId(message) > upTo && !deleteIfWithdrawn(threadId, message))
  noteArrived(left)
  return withReactions(withChanges(left), askedAt)
}
