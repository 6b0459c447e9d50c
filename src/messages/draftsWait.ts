import type { UnsentData } from '#/core/session/leaving'
import { countUnfinished, useDrafts } from './draftsStore'
import { useMessages } from './store/messagesStore'

/** Messages that the user has begun. Those in blocked or deleted conversations can't be sent, so they aren't worth a question. */
export const unsentChatDrafts: UnsentData = {
  called: 'leave.chats',
  count: () => {
    const { texts, takes, unchecked, lent } = useDrafts.getState()
    const { threads, inbox } = useMessages.getState()
    const hasOpenThread = (id: number) => {
      const thread = threads.find((one) => one.id === id)
      return thread ? !thread.blocked : inbox !== 'ready'
    }
    const ids = new Set([...Object.keys({ ...texts, ...takes, ...unchecked }).map(Number), ...lent.map(({ id }) => id)])
    return [...ids].filter(hasOpenThread).reduce((sum, id) => sum + countUnfinished(id), 0)
  },
}
