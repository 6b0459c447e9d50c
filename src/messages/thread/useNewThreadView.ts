import { useEffect, useState } from 'react'
import { perUserMemory } from '#/core/storage/persistedStore'
import type { ChatThread, ReplyRef } from '#/messages/records'
import { reportTyping } from './reportTyping'
import { createThreadView, endOutdatedEdit, showDraftChanges, type ThreadView } from './threadView'

/** The messages chosen for a reply, by conversation. Like the drafts, they stay while the user is elsewhere. */
const replies = perUserMemory(() => new Map<number, ReplyRef | null>())

/** Creates the view of a conversation that opens, and keeps it in step with the draft and the messages. */
export function useNewThreadView({ id, messages }: ChatThread): ThreadView {
  const [view] = useState(() => {
    const created = createThreadView(id)
    const chosen = replies().get(id)
    // The user may have deleted the conversation since.
    if (chosen && messages.some((message) => message.id === chosen.id || message.clientId === chosen.id))
      created.setState({ replyTo: chosen })
    return created
  })
  useEffect(() => reportTyping(id, view), [id, view])
  useEffect(() => endOutdatedEdit(id, view), [id, view])
  useEffect(() => showDraftChanges(id, view), [id, view])
  useEffect(() => () => void replies().set(id, view.getState().replyTo), [id, view])
  return view
}
