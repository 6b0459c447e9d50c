import type { ThreadId } from '#/messages/records'
import { threadWith, useMessages } from '#/messages/store/messagesStore'
import { useBlocksStore } from '#/people/blocksStore'
import { useFollowStore } from '#/people/followStore'
import type { Person, PersonId } from '#/people/person'
import { toBlocked, useBlockedPeople } from './blockedPeople'

type Blockable = Pick<Person, 'id' | 'name' | 'photos' | 'fallback'>

/**
 * Closes the conversation and takes the person out of all lists, at once; the server hears of it as soon as it can. Who is given by more than
 * their id has a name in the list of blocked people from then on.
 */
export function blockUser(who: Blockable | PersonId, threadId?: ThreadId): void {
  const userId = typeof who === 'object' ? who.id : who
  if (typeof who === 'object') useBlockedPeople.getState().note(toBlocked(who))
  useBlocksStore.getState().block(userId)
  useFollowStore.getState().part(userId)
  inThread(userId, threadId, useMessages.getState().block)
}

export function unblockUser(userId: PersonId, threadId?: ThreadId): void {
  useBlocksStore.getState().unblock(userId)
  inThread(userId, threadId, useMessages.getState().unblock)
  useBlockedPeople.getState().forget(userId)
}

/** Screens may know their conversation better. Not everybody has one. */
function inThread(userId: PersonId, threadId: ThreadId | undefined, run: (id: ThreadId) => void): void {
  const id = threadId ?? threadWith(useMessages.getState().threads, userId)?.id
  if (id !== undefined) run(id)
}

/** Hides what somebody posts. */
export const muteUser = (userId: PersonId): void => useBlocksStore.getState().mute(userId)

export const unmuteUser = (userId: PersonId): void => useBlocksStore.getState().unmute(userId)
