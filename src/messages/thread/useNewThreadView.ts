/*
 * Makes one view store per mount and ties it to the stored draft through effects that restart if
 * the id or the view changes.
 */
import { useEffect, useState } from 'react'
import { saveQuote, useDrafts } from '#/messages/draftsStore'
import type { ChatThread } from '#/messages/records'
import { reportTyping } from './reportTyping'
import { createThreadView, endOutdatedEdit, quoteIn, showDraftChanges, type ThreadView } from './threadView'

/** Creates the view of a conversation that opens, and keeps it in step with the draft and the messages. */
export function useNewThreadView({ id, messages }: ChatThread): ThreadView {
  // The initializer runs only at the first render, so a different id on the same mount would keep
  // the first view.
  const [view] = useState(() => {
    const created = createThreadView(id)
    const quoteId = useDrafts.getState().quotes[id]
    // A stored quote may hold either id of a message. If none matches, no reply is started.
    const quoted = quoteId && messages.find((message) => message.id === quoteId || message.clientId === quoteId)
    if (quoted) created.getState().startReply(quoted)
    return created
  })
  useEffect(() => reportTyping(id, view), [id, view])
  useEffect(() => endOutdatedEdit(id, view), [id, view])
  useEffect(() => showDraftChanges(id, view), [id, view])
  // Saves undefined once nothing is quoted, which clears the stored quote.
  useEffect(() => view.subscribe((state) => saveQuote(id, quoteIn(state)?.id)), [id, view])
  return view
}
