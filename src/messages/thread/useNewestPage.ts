import { useLoad } from '#/core/net/reading/useLoad'
import type { ChatThread } from '#/messages/records'
import { syncThread } from '#/messages/store/receive/readMessages'

/** Loads the newest messages. Those already on the phone are shown meanwhile. */
export function useNewestPage({ id, last, messages }: ChatThread) {
  const { isLoading, failed, reload } = useLoad(() => syncThread(id), [id])
  const isStillHere = !last || messages.some((message) => message.id === last.id)
  return { state: isStillHere ? 'ready' : failed ? 'failed' : isLoading ? 'loading' : 'ready', retry: reload } as const
}
