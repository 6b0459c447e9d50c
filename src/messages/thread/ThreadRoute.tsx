import { useEffect, useEffectEvent, useState } from 'react'
import { useT } from '#/core/i18n/hooks'
import { useMessages, useThread } from '#/messages/store/messagesStore'
import { findThread } from '#/messages/store/receive/readMessages'
import { NotFoundScreen } from '#/ui/kit/screens/NotFoundScreen'
import { Skeleton } from '#/ui/kit/screens/Skeleton'
import { leaveTo } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { ConversationScreen } from './ConversationScreen'
import { ThreadBack } from './ThreadHeader'
import { ThreadSkeleton } from './ThreadSkeleton'

/** The screen for a conversation's URL. */
export function ThreadRoute({ id }: { id: number }) {
  const t = useT()
  const navigate = useNavigate()
  const thread = useThread(id)
  const isLoading = useMessages(({ inbox }) => inbox === 'loading')
  const isMissing = !thread && !isLoading
  const [wasHere, setWasHere] = useState(!!thread)
  /** Why there is no conversation: it doesn't exist, or the server didn't respond. */
  const [missing, setMissing] = useState<'gone' | 'lost' | null>(null)
  if (thread && !wasHere) setWasHere(true)
  const openInbox = () => leaveTo(navigate, '/messages')
  const giveUp = useEffectEvent(openInbox)
  useEffect(() => {
    if (!isMissing) return
    // It was just deleted. Requesting it would bring it back.
    if (wasHere) return giveUp()
    if (missing) return
    let wanted = true
    void findThread(id)
      .then((found) => !found && ('gone' as const))
      .catch(() => 'lost' as const)
      .then((why) => wanted && why && setMissing(why))
    return () => {
      wanted = false
    }
  }, [id, isMissing, wasHere, missing])
  if (thread) return <ConversationScreen thread={thread} />
  if (wasHere) return null
  if (!missing) return <Opening onBack={openInbox} />
  return <NotFoundScreen title={t('chat.gone')} onBack={openInbox} onRetry={missing === 'lost' ? () => setMissing(null) : undefined} />
}

/** Shown while a conversation loads, for example after a link on a slow connection. The user can already go back. */
function Opening({ onBack }: { onBack: () => void }) {
  const t = useT()
  return (
    <div className="thread absolute inset-0 flex flex-col overflow-hidden">
      <header className="mx-auto flex w-full max-w-160 items-center gap-2 px-3 pt-[calc(var(--kv-safe-top)+8px)] pb-2">
        <ThreadBack onBack={onBack} />
        <Skeleton className="mx-auto h-13.5 w-full max-w-68 rounded-[27px]" />
        <span className="size-11 shrink-0" />
      </header>
      <div dir="ltr" className="mx-auto flex w-full max-w-160 flex-1 flex-col justify-end pb-24">
        <ThreadSkeleton label={t('chat.page.loading')} />
      </div>
    </div>
  )
}
