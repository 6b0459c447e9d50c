import type { UnsentData } from '#/core/session/leaving'
import { countUnfinished, useDrafts } from './draftsStore'
import { useMessages } from './store/messagesStore'
import { threadById } from './store/threads'

/** Messages that the user has begun. Those in blocked or deleted conversations can't be sent, so they aren't worth a question. */
export const unsentChatDrafts: UnsentData = {
  called: 'leave.chats',
  count: () => {
    const { texts, takes, unchecked } = useDrafts.getState()
    const { inbox } = useMessages.getState()
    const hasOpenThread = (id: number) => {
      const thread = threadById(id)
      return thread ? !thread.blocked : inbox !== 'ready'
    }
    const ids = Object.keys({ ...texts, ...takes, ...unchecked }).map(Number)
    return ids.filter(hasOpenThread).reduce((sum, id) => sum + countUnfinished(id), 0)
  },
}
