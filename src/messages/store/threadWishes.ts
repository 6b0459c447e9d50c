import { create } from 'zustand'
import { toldFirst } from '#/account/settingsSync'
import { queuedWrite } from '#/core/net/writeQueue'
import { persisted, perUserMemory } from '#/lib/persistedStore'
import { mapped, number, shaped } from '#/lib/shapes'
import { CHAT_SETTINGS } from '#/messages/chatSettingsStore'
import { fetchMessagesPage } from './chatApi'
import { chatUser } from './chatUser'
import { isTakenBack } from './outboxStore'

type Choice = 'muted' | 'archived' | 'deleted'

interface ThreadWish {
  id: number
  what: Choice
  on: boolean
}
const nameOf = ({ id, what }: Pick<ThreadWish, 'id' | 'what'>) => `${what} ${id}`

/**
 * What the user chooses for a conversation applies at once. The requests are sent one after another, so that a hundred of them don't flood
 * the server.
 */
const wishes = queuedWrite<ThreadWish>('thread.wish', {
  about: nameOf,
  call: ({ id, what, on }) => {
    const path = `/conversations/${id}`
    return what === 'deleted' ? { method: 'DELETE', path } : { method: 'PATCH', path, json: { [what]: on } }
  },
  // The server deletes everything that it has by then. If a message arrived after the user's tap, nothing is deleted there, and this phone
  // shows the new message.
  holds: async ({ id, what }) => what !== 'deleted' || !(await hasNews(id)),
  done: (wish) => {
    heard().set(nameOf(wish), { on: wish.on, at: performance.now() })
    if (wish.what === 'deleted') onDeleted(wish.id)
  },
})

let onDeleted = (_id: number) => {}
/** Registers a callback of the module that may have received messages deleted with a conversation. */
export const hearDeleted = (run: typeof onDeleted): void => {
  onDeleted = run
}

/** Choices that the server has received during this run, and when. */
const heard = perUserMemory(() => new Map<string, { on: boolean; at: number }>())

export const tellWish = (wish: ThreadWish): void => void wishes.tell(wish)

/** By conversation: the newest message at the time when the user deleted it. */
const useDeleted = create<{ upTo: Record<number, number | undefined> }>()(
  persisted(() => ({ upTo: {} }), { name: 'kv.chat.deleted', whose: 'account', read: shaped({ upTo: mapped(number) }) }),
)
/** The conversation is deleted up to this message, whether or not the server knows it yet. */
export const deletedUpTo = (id: number): number | undefined => useDeleted.getState().upTo[id]

export function tellDeletion(id: number, upTo: number): void {
  useDeleted.setState((now) => ({ upTo: { ...now.upTo, [id]: Math.max(upTo, now.upTo[id] ?? 0) } }))
  tellWish({ id, what: 'deleted', on: true })
}

async function hasNews(id: number): Promise<boolean> {
  const upTo = deletedUpTo(id) ?? Number.POSITIVE_INFINITY
  const { messages } = await fetchMessagesPage(id, chatUser(), null)
  return messages.some((message) => Number(message.id) > upTo && !message.deleted && !isTakenBack(message.clientId ?? ''))
}

/** The user's choices that a list requested at this time may not contain yet. */
export function choicesSince(askedAt: number): (id: number, what: Choice) => boolean | undefined {
  const waiting = new Map(wishes.waiting().map(({ data }) => [nameOf(data), data.on]))
  return (id, what) => {
    const name = nameOf({ id, what })
    const done = heard().get(name)
    return waiting.get(name) ?? (done && done.at > askedAt ? done.on : undefined)
  }
}

/** Sends pending deletions now, because later they would also delete new messages. */
export async function tellDeletions(): Promise<void> {
  if (wishes.waiting().some(({ data }) => data.what === 'deleted')) await wishes.send()
}

interface ReadMark {
  id: number
  upTo: number
}
const marks = queuedWrite<ReadMark>('thread.read', {
  about: ({ id }) => id,
  call: ({ id, upTo }) => ({ path: `/conversations/${id}/read`, json: { up_to: upTo } }),
  holds: () => toldFirst(CHAT_SETTINGS.readReceipts).then(() => true),
})

/** Sends at most one read mark per conversation in this time, the newest one. */
const PAUSE_MS = 1500
/** Delay between the marks of many conversations that are read at once. Each one is stored, and the page must stay responsive. */
const APART_MS = 20
/** By conversation: how far the user has read, and the timers that will tell the server. */
const own = perUserMemory(() => ({ upTo: new Map<number, number>(), timers: new Set<number>() }))

/** How far the user has read here, whether or not the server knows it yet. */
export const readHere = (id: number): number => own().upTo.get(id) ?? marks.waiting().find(({ data }) => data.id === id)?.data.upTo ?? 0

/** Another phone of the same user has already told the server. */
export function noteReadElsewhere(id: number, upTo: number): void {
  own().upTo.set(id, Math.max(upTo, readHere(id)))
}

export function markRead(id: number, upTo: number): void {
  const { upTo: read, timers } = own()
  if ((read.get(id) ?? 0) >= upTo || !(upTo > 0)) return
  read.set(id, upTo)
  if (timers.has(id)) return
  const wait = PAUSE_MS + timers.size * APART_MS
  timers.add(id)
  setTimeout(() => {
    timers.delete(id)
    // Another user may have signed in meanwhile, who has read nothing yet.
    if (read === own().upTo) void marks.tell({ id, upTo: read.get(id)! })
  }, wait)
}
