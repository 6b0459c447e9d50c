import { currentAccountId } from '#/core/session/sessionStore'
import { currentSessionId } from '#/core/session/tokens'
import { whenIdle } from '#/lib/whenIdle'
import { hasEntered } from './hasEntered'

/** React renders an opening page only while idle, so each store that changes meanwhile would delay it. */
export const whenPageIsDrawn = () => new Promise<void>((resolve) => whenIdle(resolve))

/** Shows the stored conversations before any response. Years of them take long to read, so a page that shows none renders first. */
export async function showStoredChats(): Promise<void> {
  if (!location.pathname.startsWith('/messages')) await whenPageIsDrawn()
  const userId = currentAccountId()
  if (!userId) return
  await (await import('#/messages/store/list/sync')).primeFromCache(Number(userId))
  // Offline, its code may not load. The first sync loads it again.
  void import('#/messages/draftFiles').then(({ persistDraftFiles }) => persistDraftFiles()).catch(() => {})
}

/**
 * Shows the inbox on a start that can't load it: with the stored conversations, or else with this state. If another user has signed in
 * meanwhile, theirs is still loading.
 */
export async function showStoredInbox(state: 'ready' | 'failed'): Promise<void> {
  if (!hasEntered()) return
  const sessionId = currentSessionId()
  await showStoredChats()
  const { endInboxWait } = await import('#/messages/store/list/sync')
  if (sessionId === currentSessionId()) endInboxWait(state)
}
