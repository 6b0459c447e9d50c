import { useLoad } from '#/core/net/reading/useLoad'
import type { ChatThread } from '#/messages/records'
import { isBehind } from '#/messages/store/receive/merge'
import { syncThread } from '#/messages/store/receive/readMessages'

/** Loads the newest messages. Those already on the phone are shown meanwhile. */
export function useNewestPage(thread: ChatThread) {
  const { id, last } = thread
  const loadPage = () => syncThread(id)
  useLoad(loadPage, [id])
  // The list may bring news of a message before the message itself, for example when the user returns to the app.
  const { isLoading, failed, reload } = useLoad(isBehind(thread) && loadPage, [id, last?.id])
  return { state: !isBehind(thread) ? 'ready' : failed ? 'failed' : isLoading ? 'loading' : 'ready', retry: reload } as const
}
