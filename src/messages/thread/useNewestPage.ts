import { useLoad } from '#/core/net/reading/useLoad'
import type { ChatThread } from '#/messages/records'
import { isBehind } from '#/messages/store/receive/merge'
import { syncThread } from '#/messages/store/receive/readMessages'

/** Loads the newest messages. Those already on the phone are shown meanwhile. */
export function useNewestPage(thread: ChatThread) {
  const { id } = thread
  const { isLoading, failed, reload } = useLoad(() => syncThread(id), [id])
  return { state: !isBehind(thread) ? 'ready' : failed ? 'failed' : isLoading ? 'loading' : 'ready', retry: reload } as const
}
