import { useMessages } from '#/messages/store/messagesStore'
import { useBlocksStore } from '#/people/blocksStore'
import { useBlockedPeople } from './blockedPeople'

/** Their conversation, which screens may know better. */
const threadWith = (userId: number) => useMessages.getState().threads.find(({ person }) => person.id === userId)?.id ?? userId

/** Closes the conversation and takes the person out of all lists, at once; the server hears of it as soon as it can. */
export function blockUser(userId: number, threadId = threadWith(userId)): void {
  useBlocksStore.getState().block(userId)
  useMessages.getState().block(threadId)
}

export function unblockUser(userId: number, threadId = threadWith(userId)): void {
  useBlocksStore.getState().unblock(userId)
  useMessages.getState().unblock(threadId)
  useBlockedPeople.getState().forget(userId)
}

/** Hides what somebody posts. */
export const muteUser = (userId: number): void => useBlocksStore.getState().mute(userId)

export const unmuteUser = (userId: number): void => useBlocksStore.getState().unmute(userId)
