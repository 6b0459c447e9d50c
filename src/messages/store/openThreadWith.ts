import type { TextKey } from '#/core/i18n/translate'
import { ApiError } from '#/core/net/request/apiErrors'
import { FAILURE_TEXTS, failureOf } from '#/core/net/request/failure'
import { previewFromWire, type ThreadId, toThread } from '#/messages/records'
import type { PersonId } from '#/people/person'
import { sendThreadDeletions } from './change/threadChanges'
import { createConversationWith, fetchMessagesPage, type MessagesPage } from './chatApi'
import { chatUserId } from './chatUserId'
import { addThread } from './list/applyList'
import { threadWith, useMessages } from './messagesStore'
import { knownData, threadById } from './threads'

/** The message for each reason why there is no conversation. */
export const OPEN_ERROR = {
  ...FAILURE_TEXTS,
  offline: 'profile.messageFailed',
  message_from: 'profile.messageClosed',
  gone: 'profile.gone',
} as const satisfies Record<string, TextKey>

type OpenOutcome = { id: ThreadId; reason: null } | { id: null; reason: keyof typeof OPEN_ERROR }

/**
 * Returns the conversation with a person, and creates it if there is none. `message_from`: the person restricts who may write to them.
 * `gone`: their account was deleted, for example.
 */
export async function openThreadWith(userId: PersonId): Promise<OpenOutcome> {
  const known = threadWith(useMessages.getState().threads, userId)
  if (known) return { id: known.id, reason: null }
  const myId = chatUserId()
  try {
    await sendThreadDeletions()
    const { conversation, cap } = await createConversationWith(userId)
    const { id, last } = conversation
    const readUpTo = conversation.their_read_up_to ?? null
    if (cap) knownData.setState({ capServer: cap })
    if (!threadById(id)) {
      const isNew = last?.message_id === null
      const page: MessagesPage = isNew
        ? { messages: [], older: null, requestedAt: performance.now() }
        : await fetchMessagesPage(id, myId, readUpTo)
      const thread = toThread(conversation, page.messages)
      if (thread && myId === chatUserId())
        addThread({ ...thread, older: page.older, theirReadUpTo: readUpTo, last: previewFromWire(conversation) }, page.requestedAt)
    }
    return { id, reason: null }
  } catch (error) {
    if (error instanceof ApiError && error.code === 'message_from') return { id: null, reason: 'message_from' }
    return { id: null, reason: error instanceof ApiError && error.status === 404 ? 'gone' : failureOf(error) }
  }
}
