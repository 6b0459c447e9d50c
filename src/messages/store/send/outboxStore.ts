import { create } from 'zustand'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { perUserMemory, resetPerUser, storedOwner } from '#/core/storage/persistedStore'
import { readJson, readText, removeText, writeText } from '#/core/storage/storedText'
import { type Fields, fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { DAY, HOUR } from '#/lib/time'
import { type ChatFile, kindInfo, kindOf } from '#/messages/kinds'
import { type ChatMessage, type MessageContents, type Refusal, type ReplyRef, renewQuote, storedParts } from '#/messages/records'
import { isSameRecord } from '../receive/merge'
import type { OutgoingMessage } from './postMessage'
import { deleteUnsentMessage, loadUnsentMessages, saveUnsentMessage } from './unsentFiles'
import { wasWithdrawn } from './withdrawn'

/** The parts of a message besides its text: a quoted message, and at most one attachment. */
export interface SendExtra extends Partial<MessageContents> {
  replyTo?: ReplyRef
}

/**
 * A message that the user has written, until the server stores it or the user withdraws it. It either waits to be sent or is `refused`.
 * The fields after that are independent facts, and can be set in both cases.
 */
export interface OutboxEntry extends OutgoingMessage {
  body: string
  extra: SendExtra
  /** When it was written. Later than the message before it in the conversation, whatever happens to the clock. */
  at: number
  /** The server has refused it. Messages behind it no longer wait for it. */
  refused?: Refusal
  /**
   * Server time in epoch ms until which it accepts no more of these. The first refusal sets it and is shown to the user. Only a retry by
   * the user clears it.
   */
  until?: number
  /** See `countTries`. */
  tries?: number
  /** A response was lost, so the server may have stored it. */
  isUnsure?: boolean
  /** The server has stored a later message, so the fault is this one's. After its last try, only the user sends it again. */
  isOvertaken?: boolean
}

interface OutboxState {
  /** In the order of writing. */
  entries: readonly OutboxEntry[]
  /** Conversations whose messages are being sent. In all other conversations, unsent messages wait for the network. */
  sending: readonly number[]
}

const KEY = 'kv.outbox'

/** "I'm at your door" is no longer true after a day, so only the user sends it then. A message that a limit held up has a day from its end. */
export const isOutdated = ({ at, until = 0 }: Pick<OutboxEntry, 'at' | 'until'>): boolean => elapsedSince(Math.max(at, until)) > DAY

/** The file that is sent with a message. */
export function fileIn({ extra }: OutboxEntry): ChatFile | undefined {
  const kind = kindOf(extra)
  return kind && kindInfo(kind).file?.(extra[kind])
}
/** Whether its file exists only in this page. */
const hasOwnFile = (entry: OutboxEntry) => /^(blob|data):/.test(fileIn(entry)?.src ?? '')

/** The parts of a message with another address for its file. */
function withFile(extra: SendExtra, file: Partial<ChatFile>): SendExtra {
  const kind = kindOf(extra)
  return kind ? { ...extra, [kind]: { ...extra[kind], ...file } } : extra
}

function toStored(entry: OutboxEntry) {
  const extra = fileIn(entry)?.blob ? withFile(entry.extra, { blob: undefined }) : entry.extra
  return { ...entry, extra: Object.keys(extra).length ? extra : undefined, owner: storedOwner() ?? undefined }
}

function readEntry({ clientId, threadId, replyId, body, extra, at, refused, until, tries, isUnsure, owner }: Fields): OutboxEntry | null {
  const [id, thread, time] = [textOf(clientId), numberOf(threadId), numberOf(at) ?? serverNow()]
  if (!id || thread === null || wasWithdrawn(id) || (owner !== undefined && owner !== storedOwner())) return null
  // The card of an old game invitation, which is over.
  if (fieldsOf(extra).game && (refused === 'chat_cap' || elapsedSince(time) > HOUR)) return null
  return {
    clientId: id,
    threadId: thread,
    replyId: numberOf(replyId) ?? undefined,
    body: textOf(body) ?? '',
    extra: storedParts(fieldsOf(extra)),
    at: time,
    refused: (textOf(refused) as Refusal | null) ?? undefined,
    until: numberOf(until) ?? undefined,
    tries: numberOf(tries) ?? undefined,
    isUnsure: isUnsure === true,
  }
}

/**
 * Messages that the user has written and the server hasn't stored. The text messages of the last run are restored before anything new can
 * be written.
 */
export const useOutbox = create<OutboxState>(() => ({ entries: [], sending: [] }))
resetPerUser(useOutbox)
// Not in the initial state, which the next user gets.
useOutbox.setState({ entries: optionalList(readJson(KEY), readEntry) })

/** Client ids of the messages in the database, or on their way there. */
const inDatabase = perUserMemory(() => new Set<string>())

/** Stores a message in its latest state, because it may be refused while its file is being read. */
async function saveInDatabase(snapshot: OutboxEntry): Promise<void> {
  const { clientId } = snapshot
  const storedIds = inDatabase()
  storedIds.add(clientId)
  const file = hasOwnFile(snapshot) ? await readFile(fileIn(snapshot)!).catch(() => null) : undefined
  const entry = entryOf(clientId)
  if (!entry) return
  // The next change tries again. Until then, it is lost if the app restarts.
  if (file === null || !(await saveUnsentMessage(clientId, storedOwner() ?? '', toStored(entry), file))) storedIds.delete(clientId)
}

/** Fields that the next run needs and that may change after a message was stored. */
const CHANGING = ['at', 'replyId', 'refused', 'until', 'tries', 'isUnsure'] as const
const hasChanged = (entry: OutboxEntry, before: readonly OutboxEntry[]) => {
  const known = before.find(({ clientId }) => clientId === entry.clientId)
  return known !== undefined && CHANGING.some((field) => known[field] !== entry[field])
}

useOutbox.subscribe(({ entries }, { entries: before }) => {
  if (entries === before) return
  const words = entries.filter((entry) => !hasOwnFile(entry))
  const text = words.length ? JSON.stringify(words.map(toStored)) : null
  writeText(KEY, text)
  const isFull = readText(KEY) !== text
  // The stored text is outdated. The database has more room.
  if (isFull) removeText(KEY)
  for (const entry of entries)
    if (inDatabase().has(entry.clientId) ? hasChanged(entry, before) : isFull || hasOwnFile(entry)) void saveInDatabase(entry)
  const remainingIds = new Set(entries.map(({ clientId }) => clientId))
  for (const { clientId } of before) if (!remainingIds.has(clientId) && inDatabase().delete(clientId)) void deleteUnsentMessage(clientId)
})

/** Returns the file behind the address of a recording or picture. */
export async function readFile({ src, blob }: ChatFile): Promise<Blob> {
  if (blob) return blob
  const reply = await fetch(src)
  if (!reply.ok) throw new Error('chat: the file can’t be read', { cause: reply.status })
  return reply.blob()
}

/** Restores the messages that the last run left in the database. */
export async function restoreUnsentMessages(): Promise<void> {
  const owner = storedOwner() ?? ''
  const found = await loadUnsentMessages(owner)
  if (owner !== (storedOwner() ?? '')) return
  const restored = found.flatMap(({ entry: stored, file }) => {
    const entry = readEntry(fieldsOf(stored))
    if (!entry) return []
    inDatabase().add(entry.clientId)
    if (entryOf(entry.clientId) || (!file && hasOwnFile(entry))) return []
    return file ? { ...entry, extra: withFile(entry.extra, { src: URL.createObjectURL(file), blob: file }) } : entry
  })
  if (restored.length) useOutbox.setState(({ entries }) => ({ entries: [...entries, ...restored].sort((one, other) => one.at - other.at) }))
}

export const entryOf = (clientId: string) => useOutbox.getState().entries.find((entry) => entry.clientId === clientId)
export const entriesOf = (threadId: number) => useOutbox.getState().entries.filter((entry) => entry.threadId === threadId)
export const hasUnsent = (threadId: number): boolean => useOutbox.getState().entries.some((entry) => entry.threadId === threadId)

export const changeEntries = (test: (entry: OutboxEntry) => unknown, fields: Partial<OutboxEntry>): void =>
  useOutbox.setState((state) =>
    state.entries.some(test) ? { entries: state.entries.map((entry) => (test(entry) ? { ...entry, ...fields } : entry)) } : state,
  )

const shownMessages = new WeakMap<OutboxEntry, ChatMessage>()

/** The unsent messages of a conversation, in the form in which they are shown. `stored`: those that the server has. */
export function outboxMessages(threadId: number, stored: readonly ChatMessage[]): ChatMessage[] {
  const isSending = useOutbox.getState().sending.includes(threadId)
  return entriesOf(threadId).flatMap((entry) => {
    const { clientId, body, extra, at, refused, isUnsure } = entry
    const state = refused === 'media_cap' ? 'held' : refused || !isSending || isOutdated(entry) ? 'failed' : 'sending'
    const text = extra.sticker?.char ?? body
    // The server's copy may arrive before the response, and without its client id.
    const isShown = (message: ChatMessage) =>
      message.mine && !message.state && !message.clientId && message.text === text && message.at >= at
    if (state === 'sending' && stored.some(isShown)) return []
    const replyTo = renewQuote(extra.replyTo, stored)
    const known = shownMessages.get(entry)
    if (known?.state === state && isSameRecord(known.replyTo, replyTo)) return known
    const message: ChatMessage = {
      id: clientId,
      mine: true,
      text,
      at,
      seen: false,
      state,
      refused,
      isUnsure: isUnsure && !refused,
      kind: kindOf(extra),
      ...extra,
      replyTo,
    }
    shownMessages.set(entry, message)
    return message
  })
}
