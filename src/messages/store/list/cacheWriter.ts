import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { DAY, MINUTE } from '#/lib/time'
import type { KnownThread } from '#/messages/records'
import { chatUserId } from '../chatUserId'
import { knownData } from '../threads'
import { dropOthersCache, writeChatCache } from './chatCache'

const PAUSE_MS = 1000
/** Pause before the next try when the phone's storage is full. */
const PAUSE_WHEN_FULL_MS = MINUTE

interface Writer {
  userId: number
  /** The conversations as last written. */
  written: Map<number, KnownThread>
  /** When the server's list was last read to its end. */
  listReadAt: number | null
  /** The same time, until it is written. */
  newReadAt: number | null
}
let writer: Writer | null = null
let stop: (() => void) | null = null
let timer: ReturnType<typeof setTimeout> | undefined

const byId = (threads: readonly KnownThread[]) => new Map(threads.map((thread) => [thread.id, thread]))

/** Starts storing changes to the conversations. `cached`: what is already stored. */
export function startCacheWriter(userId: number, cached: readonly KnownThread[], listReadAt: number | null): void {
  stop?.()
  writer = { userId, written: byId(cached), listReadAt, newReadAt: null }
  void dropOthersCache(userId)
  stop = knownData.subscribe(({ threads }, before) => {
    if (threads !== before.threads) scheduleFlush()
  })
  scheduleFlush()
}

/** The user's list has been read to its end. */
export function noteListRead(): void {
  if (!writer || writer.userId !== chatUserId()) return
  writer.listReadAt = writer.newReadAt = serverNow()
  scheduleFlush()
}

/** After this time the whole list is read again, which finds changes without a message, such as muting on another phone. */
const LIST_KNOWN_MS = 7 * DAY
/** Whether the list was recently read to its end. If so, all pages after an unchanged one are unchanged, too. */
export const isListKnown = (): boolean => writer?.userId === chatUserId() && elapsedSince(writer.listReadAt ?? 0) < LIST_KNOWN_MS

function scheduleFlush(pause = PAUSE_MS): void {
  timer ??= setTimeout(() => void flushChatCache(), pause)
}

const faceOf = ({ person }: KnownThread) => JSON.stringify({ ...person, online: false, lastSeenMin: null })

/** Every list brings new last-seen times, which are no reason to write. */
function hasChanged(thread: KnownThread, before: KnownThread | undefined): boolean {
  if (!before || thread === before) return !before
  return (Object.keys({ ...before, ...thread }) as (keyof KnownThread)[]).some((name) =>
    name === 'person' ? faceOf(thread) !== faceOf(before) : thread[name] !== before[name],
  )
}

let writing = Promise.resolve()

/**
 * Writes what has changed since the last call. Writes run one after another, because the note that the list was read is valid only if all
 * its conversations are stored.
 */
export function flushChatCache(): Promise<void> {
  clearTimeout(timer)
  timer = undefined
  writing = writing.then(writeCache, writeCache)
  return writing
}

async function writeCache(): Promise<void> {
  const current = writer
  if (!current || current.userId !== chatUserId()) return
  const { userId, written, newReadAt } = current
  const now = byId(knownData.getState().threads)
  const changed = [...now.values()].filter((thread) => hasChanged(thread, written.get(thread.id)))
  const removed = [...written.keys()].filter((id) => !now.has(id))
  if (await writeChatCache(userId, changed, removed, newReadAt)) {
    current.written = now
    if (current.newReadAt === newReadAt) current.newReadAt = null
  } else if (current === writer) scheduleFlush(PAUSE_WHEN_FULL_MS)
}
