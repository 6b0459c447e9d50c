import { apiRequest } from '#/core/net/apiClient'
import { useMessages } from '#/messages/store/messagesStore'
import { sender } from '../unsent'
import { useBlockedPeople } from './blockedPeople'
import { type BlockNews, useBlocksStore } from './blocksStore'

const LONGEST_WAIT_MS = 30_000

/** Tells the server whom the person has blocked and let back in, the first first. Without an answer the rest waits. */
export const flushBlocks = sender<BlockNews>({
  next: () => useBlocksStore.getState().unsent[0],
  send: ({ id, blocked }) => {
    const signal = AbortSignal.timeout(LONGEST_WAIT_MS)
    return blocked
      ? apiRequest('/blocks', { method: 'POST', json: { user_id: id, kind: 'block' }, signal })
      : apiRequest(`/blocks/${id}`, { method: 'DELETE', signal })
  },
  // The person may have changed their mind meanwhile: that is other news.
  close: (told) => useBlocksStore.setState(({ unsent }) => ({ unsent: unsent.filter((news) => news !== told) })),
})

/** Their conversation, which screens may know better. */
const threadWith = (userId: number) => useMessages.getState().threads.find(({ person }) => person.id === userId)?.id ?? userId

/** Closes the conversation and takes the person out of all lists, at once; the server hears of it as soon as it can. */
export function blockUser(userId: number, threadId = threadWith(userId)): void {
  useBlocksStore.getState().block(userId)
  useMessages.getState().block(threadId)
  void flushBlocks()
}

export function unblockUser(userId: number, threadId = threadWith(userId)): void {
  useBlocksStore.getState().unblock(userId)
  useMessages.getState().unblock(threadId)
  useBlockedPeople.getState().forget(userId)
  void flushBlocks()
}

/** Hides what somebody posts, on this phone only. */
export const muteUser = (userId: number): void => useBlocksStore.getState().mute(userId)

export const unmuteUser = (userId: number): void => useBlocksStore.getState().unmute(userId)
