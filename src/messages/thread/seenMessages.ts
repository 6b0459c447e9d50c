import { apiRequest } from '#/core/net/request/apiClient'
import { createBeacon } from '#/core/net/writing/beacon'
import { onBackground } from '#/lib/foreground'

const seenMessages = createBeacon<{ conversation: number; id: number }>({
  idOf: ({ id }) => id,
  groupOf: ({ conversation }) => conversation,
  // `keepalive` sends it even if the app closes right afterwards.
  send: (messages) =>
    apiRequest(`/conversations/${messages[0]!.conversation}/messages/seen`, {
      method: 'POST',
      json: { ids: messages.map(({ id }) => id) },
      keepalive: true,
      fireAndForget: true,
    }),
})

/** Tells the server that a channel's message was seen. */
export const queueMessageSeen = (conversation: number, id: number): void => seenMessages.queueItem({ conversation, id })
export const flushMessageSeen = seenMessages.flush

onBackground(flushMessageSeen)
