import { ApiError } from '#/core/net/apiClient'
import { previewFromWire, type ThreadId, toThread } from '#/messages/records'
import type { PersonId } from '#/people/person'
import { createConversationWith, fetchMessagesPage, type MessagesPage } from './chatApi'
import { chatUser } from './chatUser'
import { threadWith, useMessages } from './messagesStore'
import { addThread } from './sync'
import { tellDeletions } from './threadWishes'

type OpenOutcome = { id: ThreadId; reason: null } | { id: null; reason: 'message_from' | 'offline' }

/** Returns the conversation with a person, and creates it if there is none. `message_from`: the person restricts who may write to them. */
export async function openThreadWith(userId: PersonId): Promise<OpenOutcome> {
  const known = threadWith(useMessages.getState().threads, userId)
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
