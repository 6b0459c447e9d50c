import type { ThreadId } from '#/messages/records'
import { threadWith, useMessages } from '#/messages/store/messagesStore'
import { useBlocksStore } from '#/people/blocksStore'
import type { Person, PersonId } from '#/people/person'
import { toBlocked, useBlockedPeople } from './blockedPeople'

export type Blockable = Pick<Person, 'id' | 'name' | 'photos' | 'fallback'>

/**
 * Closes the conversation and removes the person from all lists at once, and sends the block as soon as possible. If more than the id is
 * passed, the list of blocked people shows the name at once.
 */
export function blockUser(who: Blockable | PersonId, threadId?: ThreadId): void {
  const userId = typeof who === 'object' ? who.id : who
  if (typeof who === 'object') useBlockedPeople.getState().note(toBlocked(who))
  useBlocksStore.getState().block(userId)
  runInThread(userId, threadId, useMessages.getState().block)
}

export function unblockUser(userId: PersonId, threadId?: ThreadId): void {
  useBlocksStore.getState().unblock(userId)
  runInThread(userId, threadId, useMessages.getState().unblock)
  useBlockedPeople.getState().forget(userId)
}

/** `threadId` may be more up to date than the store. Not every person has a conversation with the user. */
function runInThread(userId: PersonId, threadId: ThreadId | undefined, run: (id: ThreadId) => void): void {
  const id = threadId ?? threadWith(useMessages.getState().threads, userId)?.id
  if (id !== undefined) run(id)
}

/** Hides a person's posts. */
export const muteUser = (userId: PersonId): void => useBlocksStore.getState().mute(userId)

export const unmuteUser = (userId: PersonId): void => useBlocksStore.getState().unmute(userId)
