import { ApiError } from '#/core/net/apiClient'
import { type ChatThread, previewFromWire, toThread } from '#/messages/records'
import { createConversationWith, fetchMessagesPage, type MessagesPage } from './chatApi'
import { chatUser } from './chatUser'
import { useMessages } from './messagesStore'
import { addThread } from './sync'
import { tellDeletions } from './threadWishes'

type OpenOutcome = { id: number; reason: null } | { id: null; reason: 'message_from' | 'offline' }

const isWith = (userId: number) => (thread: ChatThread) => !thread.official && !thread.support && thread.person.id === userId

/** The conversation with somebody, begun if there is none. `message_from`: they choose who may write to them. */
export async function openThreadWith(userId: number): Promise<OpenOutcome> {
  const known = useMessages.getState().threads.find(isWith(userId))
  if (known) return { id: known.id, reason: null }
  const myId = chatUser()
  try {
    await tellDeletions()
    const { conversation, cap } = await createConversationWith(userId)
    const { id, last } = conversation
    const readUpTo = conversation.their_read_up_to ?? null
    if (cap) useMessages.setState({ capServer: cap })
    if (!useMessages.getState().threads.some((thread) => thread.id === id)) {
      const isNew = last?.message_id === null
      const page: MessagesPage = isNew ? { messages: [], older: null } : await fetchMessagesPage(id, myId, readUpTo)
      const thread = toThread(conversation, page.messages)
      if (thread && myId === chatUser())
        addThread({ ...thread, older: page.older, theirReadUpTo: readUpTo, last: previewFromWire(conversation) })
    }
    return { id, reason: null }
  } catch (error) {
    return { id: null, reason: error instanceof ApiError && error.code === 'message_from' ? 'message_from' : 'offline' }
  }
}
