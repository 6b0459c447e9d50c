import { useEffect, useEffectEvent, useRef } from 'react'
import { useNavigate } from 'react-router'
import { useMessages, useThread } from '#/messages/store/messagesStore'
import { ensureThread } from '#/messages/store/sync'
import { leaveTo } from '#/ui/kit/navigation'
import { ConversationScreen } from './ConversationScreen'

/** The conversation of an address. One that can't be had leads back to the others. */
export function ThreadRoute({ id }: { id: number }) {
  const navigate = useNavigate()
  const thread = useThread(id)
  const isLoading = useMessages(({ inbox }) => inbox === 'loading')
  const isMissing = !thread && !isLoading
  const wasHere = useRef(false)
  const giveUp = useEffectEvent(() => leaveTo(navigate, '/messages'))
  useEffect(() => {
    if (!isMissing) {
      wasHere.current = useMessages.getState().threads.some((one) => one.id === id)
      return
    }
    // Deleted just now: asking for it would bring it back.
    if (wasHere.current) return giveUp()
    let wanted = true
    void ensureThread(id).then((found) => {
      if (wanted && !found) giveUp()
    })
    return () => {
      wanted = false
    }
  }, [id, isMissing])
  return thread ? <ConversationScreen thread={thread} /> : null
}
