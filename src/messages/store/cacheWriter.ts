import type { ChatThread } from '#/messages/records'
import { dropOthersCache, writeChatCache } from './chatCache'
import { chatUser } from './chatUser'
import { useMessages } from './messagesStore'

const PAUSE_MS = 1000

let writer: { userId: number; written: Map<number, ChatThread> } | null = null
let stop: (() => void) | null = null
let timer: ReturnType<typeof setTimeout> | undefined

const byId = (threads: readonly ChatThread[]) => new Map(threads.map((thread) => [thread.id, thread]))

/** From now on the phone keeps what changes in the conversations. `cached` is what it has kept already. */
export function startCacheWriter(userId: number, cached: readonly ChatThread[]): void {
  stop?.()
  writer = { userId, written: byId(cached) }
  void dropOthersCache(userId)
  stop = useMessages.subscribe(({ threads }, before) => {
    if (threads !== before.threads) scheduleFlush()
  })
  scheduleFlush()
}

function scheduleFlush(): void {
  timer ??= setTimeout(() => void flushChatCache(), PAUSE_MS)
}

/** Writes what has changed since the last time. */
export async function flushChatCache(): Promise<void> {
  clearTimeout(timer)
  timer = undefined
  if (!writer || writer.userId !== chatUser()) return
  const { userId, written } = writer
  const now = byId(useMessages.getState().threads)
  const changed = [...now.values()].filter((thread) => written.get(thread.id) !== thread)
  const removed = [...written.keys()].filter((id) => !now.has(id))
  writer.written = now
  await writeChatCache(userId, changed, removed)
}
