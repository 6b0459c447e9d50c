import { create } from 'zustand'
import { ensureSettingSent } from '#/account/settingsSync'
import { serverNow } from '#/core/clock/serverClock'
import { queuedWrite } from '#/core/net/writeQueue'
import { persisted, perUserMemory } from '#/core/storage/persistedStore'
import { onBackground } from '#/lib/foreground'
import { fields, number, record } from '#/lib/schema'
import { CHAT_SETTINGS } from '#/messages/chatSettingsStore'
import type { ChatMessage } from '#/messages/records'
import { fetchMessagesPage } from './chatApi'
import { chatUserId } from './chatUserId'
import { wasWithdrawn } from './outboxStore'

type Choice = 'muted' | 'archived' | 'deleted'

interface ThreadChange {
  id: number
  what: Choice
  on: boolean
  /** For a deletion: when the user chose it, if the messages weren't on this phone. */
  at?: number
}
const nameOf = ({ id, what }: Pick<ThreadChange, 'id' | 'what'>) => `${what} ${id}`

/**
 * The user's changes to a conversation apply at once. The requests are sent one after another, so that a hundred of them don't flood the
 * server.
 */
const wishes = queuedWrite<ThreadChange>('thread.wish', {
  waitsForRestriction: true,
  dedupeKey: nameOf,
  call: ({ id, what, on }) => {
    const path = `/conversations/${id}`
    return what === 'deleted' ? { method: 'DELETE', path } : { method: 'PATCH', path, json: { [what]: on } }
  },
  // The server deletes everything that it has by then. If a message arrived after the user's tap, nothing is deleted there, and this phone
  // shows the new message.
  isStillValid: async (wish) => wish.what !== 'deleted' || !(await hasNews(wish)),
  onSuccess: (wish) => {
    confirmed().set(nameOf(wish), { on: wish.on, at: performance.now() })
    if (wish.what === 'deleted') onDeleted(wish.id)
  },
})

let onDeleted = (_id: number) => {}
/** Registers a callback of the module that may have received messages deleted with a conversation. */
export const provideDeletionCallback = (run: typeof onDeleted): void => {
  onDeleted = run
}

/** Changes that the server has received since the app started, and the times. */
const confirmed = perUserMemory(() => new Map<string, { on: boolean; at: number }>())

export const queueThreadChange = (wish: ThreadChange): void => void wishes.enqueue(wish)

/** By conversation: the newest message at the time when the user deleted it. */
const useDeleted = create<{ upTo: Record<number, number | undefined> }>()(
  persisted(() => ({ upTo: {} }), { name: 'kv.chat.deleted', scope: 'account', read: fields({ upTo: record(number) }) }),
)
/** The conversation is deleted up to this message, whether or not the server knows it yet. */
export const deletedUpTo = (id: number): number | undefined => useDeleted.getState().upTo[id]

/** `upTo`: the newest message, or null if the conversation isn't on this phone. */
export function queueThreadDeletion(id: number, upTo: number | null): void {
  if (upTo !== null) useDeleted.setState((now) => ({ upTo: { ...now.upTo, [id]: Math.max(upTo, now.upTo[id] ?? 0) } }))
  queueThreadChange({ id, what: 'deleted', on: true, at: upTo === null ? serverNow() : undefined })
}

async function hasNews({ id, at: deletedAt }: ThreadChange): Promise<boolean> {
  const upTo = deletedUpTo(id) ?? Number.POSITIVE_INFINITY
  const { messages } = await fetchMessagesPage(id, chatUserId(), null)
  const isNews = ({ id: messageId, at }: ChatMessage) => (deletedAt ? at > deletedAt : Number(messageId) > upTo)
  return messages.some((message) => isNews(message) && !message.deleted && !wasWithdrawn(message.clientId ?? ''))
}

/** The user's choices that a list requested at this time may not contain yet. */
export function choicesSince(requestedAt: number): (id: number, what: Choice) => boolean | undefined {
  const waiting = new Map(wishes.pending().map(({ data }) => [nameOf(data), data.on]))
  return (id, what) => {
    const name = nameOf({ id, what })
    const done = confirmed().get(name)
    return waiting.get(name) ?? (done && done.at > requestedAt ? done.on : undefined)
  }
}

/** Sends pending deletions now, because later they would also delete new messages. */
export async function sendThreadDeletions(): Promise<void> {
  if (wishes.pending().some(({ data }) => data.what === 'deleted')) await wishes.send()
}

interface ReadMark {
  id: number
  upTo: number
}
const marks = queuedWrite<ReadMark>('thread.read', {
  waitsForRestriction: true,
  dedupeKey: ({ id }) => id,
  call: ({ id, upTo }) => ({ path: `/conversations/${id}/read`, json: { up_to: upTo } }),
  isStillValid: () => ensureSettingSent(CHAT_SETTINGS.readReceipts).then(() => true),
})

/** Sends at most one read mark per conversation in this time, the newest one. */
const PAUSE_MS = 1500
/** Delay between the marks of many conversations that are read at once. Each one is stored, and the page must stay responsive. */
const APART_MS = 20
/** By conversation: how far the user has read, and the timers that will send it to the server. */
const memory = perUserMemory(() => ({ upTo: new Map<number, number>(), timers: new Map<number, ReturnType<typeof setTimeout>>() }))

/** How far the user has read here, whether or not the server knows it yet. */
export const readHere = (id: number): number => memory().upTo.get(id) ?? marks.pending().find(({ data }) => data.id === id)?.data.upTo ?? 0

/** Another phone of the same user has already sent the read mark. */
export function noteReadElsewhere(id: number, upTo: number): void {
  memory().upTo.set(id, Math.max(upTo, readHere(id)))
}

export function markRead(id: number, upTo: number): void {
  const { upTo: read, timers } = memory()
  if ((read.get(id) ?? 0) >= upTo || !(upTo > 0)) return
  read.set(id, upTo)
  if (timers.has(id)) return
  timers.set(id, setTimeout(tellRead, PAUSE_MS + timers.size * APART_MS, id))
}

function tellRead(id: number): void {
  const { upTo, timers } = memory()
  clearTimeout(timers.get(id))
  // Another user may have signed in since the timer started, who has read nothing yet.
  if (timers.delete(id)) void marks.enqueue({ id, upTo: upTo.get(id)! })
}
// The queue is stored, and these marks aren't.
onBackground(() => [...memory().timers.keys()].forEach(tellRead))
