import { create } from 'zustand'
import { elapsedSince, serverNow } from '#/core/net/serverClock'
import { forgetWithOwner, kept, keptOwner, ownMemory } from '#/lib/keptStore'
import { type Fields, fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { listed, maybe, number, oneOf, record, shaped, text } from '#/lib/shapes'
import { readText, removeText, writeText } from '#/lib/storedText'
import { DAY } from '#/lib/time'
import type { ChatGame, ChatMessage, ChatPhoto, ChatSticker, ChatVoice, Refusal, ReplyRef, SharedPost } from '#/messages/records'
import { bilingual } from '#/ui/i18n/bilingual'
import type { Letter } from './chatApi'
import { dropLetter, keepLetter, readLetters } from './unsentFiles'

/** What a message carries beside its words: an answer to another one, and at most one thing. */
export interface SendExtra {
  replyTo?: ReplyRef
  voice?: ChatVoice
  photo?: ChatPhoto
  post?: SharedPost
  game?: ChatGame
  sticker?: ChatSticker
}
const THINGS = ['voice', 'photo', 'post', 'game', 'sticker'] as const

/** A message from the moment it is written until the server has it, or its writer takes it back. */
export interface OutboxEntry extends Letter {
  body: string
  extra: SendExtra
  at: number
  /** In this order they were written, whatever the clock did meanwhile. */
  place: number
  /** The server has said no: those behind it no longer wait for it. */
  refused?: Refusal
  /** Until then, by its own clock, the server takes no more of these. */
  until?: number
  /** Without a yes or a no: see `countTry`. */
  tries?: number
  /** The connection broke while it was sent, and nothing behind it has arrived since. */
  isBroken?: boolean
  /** The server has taken something behind it since it first failed: with its tries used up, the next one is its last. */
  isOvertaken?: boolean
  /** The person has heard of the refusal. */
  isTold?: true
  /** The server's copy that seems to be this one, while its answer is awaited. */
  shownAs?: string
}

interface OutboxState {
  /** In the order in which they were written. */
  entries: readonly OutboxEntry[]
  /** Conversations whose messages are on their way. In the others they wait for the network. */
  going: readonly number[]
}

interface TakenBack {
  clientId: string
  threadId: number
  at: number
  /** It was looked for where it would stand, had it arrived. */
  isSought?: true
}

/** Messages that their writer has taken back before there was an answer: the server may have them all the same, or get them yet. */
export const useTakenBack = create<{ messages: TakenBack[] }>()(
  kept((): { messages: TakenBack[] } => ({ messages: [] }), {
    name: 'kv.takenback',
    read: shaped({ messages: listed(record({ clientId: text, threadId: number, at: number, isSought: maybe(oneOf([true])) })) }),
  }),
)
export const isTakenBack = (clientId: string): boolean => useTakenBack.getState().messages.some((one) => one.clientId === clientId)
/** By then a call that was on its way has arrived or never will. */
export function rememberTakenBack(...entries: readonly OutboxEntry[]): void {
  useTakenBack.setState(({ messages }) => ({
    messages: [
      ...messages.filter(({ at }) => elapsedSince(at) < DAY),
      ...entries.map(({ clientId, threadId }) => ({ clientId, threadId, at: serverNow() })),
    ],
  }))
}

const KEY = 'kv.outbox'

/** Of a recording, or a picture that only this page has. */
const hasOwnFile = ({ extra: { voice, photo } }: OutboxEntry) => !!voice || /^(blob|data):/.test(photo?.src ?? '')

function written({ clientId, threadId, replyId, body, extra, at, place, refused, until, tries }: OutboxEntry) {
  const { voice } = extra
  const things = voice ? { ...extra, voice: { ...voice, blob: undefined } } : extra
  const owner = keptOwner() ?? undefined
  return {
    clientId,
    threadId,
    replyId,
    body,
    extra: Object.keys(extra).length ? things : undefined,
    at,
    place,
    refused,
    until,
    tries,
    owner,
  }
}

function read({ clientId, threadId, replyId, body, extra, at, place, refused, until, tries, owner }: Fields): OutboxEntry | null {
  const [id, thread, time] = [textOf(clientId), numberOf(threadId), numberOf(at) ?? serverNow()]
  if (!id || thread === null || isTakenBack(id) || (owner !== undefined && owner !== keptOwner())) return null
  return {
    clientId: id,
    threadId: thread,
    replyId: numberOf(replyId) ?? undefined,
    body: textOf(body) ?? '',
    extra: fieldsOf(extra),
    at: time,
    place: numberOf(place) ?? time,
    refused: (textOf(refused) as Refusal | null) ?? undefined,
    until: numberOf(until) ?? undefined,
    tries: numberOf(tries) ?? undefined,
  }
}

function readStored(): OutboxEntry[] {
  try {
    return optionalList(JSON.parse(readText(KEY) ?? '[]'), read)
  } catch {
    return []
  }
}

/** What the person has written and the server doesn't have. The words of the last run stand here before anything is written. */
export const useOutbox = create<OutboxState>(() => ({ entries: readStored(), going: [] }))
forgetWithOwner(useOutbox)

/** What stands in the database, by its names. */
const inDatabase = ownMemory(() => new Set<string>())

/** Writes a message there as it is by then: it may be refused while its file is read. */
async function keepInDatabase(asked: OutboxEntry): Promise<void> {
  const { clientId, extra } = asked
  const own = hasOwnFile(asked) && (extra.voice ?? extra.photo)
  const file = own ? await fileOf(own).catch(() => null) : undefined
  const entry = entryOf(clientId)
  // Without its file it can still be sent in this run.
  if (!entry || file === null) return
  const there = inDatabase()
  there.add(clientId)
  // The next change tries again.
  if (!(await keepLetter(clientId, keptOwner() ?? '', written(entry), file))) there.delete(clientId)
}

/** What the next run must know, and what may come after a message was written down. */
const LATER = ['replyId', 'refused', 'until', 'tries'] as const
const hasChanged = (entry: OutboxEntry, before: readonly OutboxEntry[]) => {
  const known = before.find(({ clientId }) => clientId === entry.clientId)
  return known !== undefined && LATER.some((field) => known[field] !== entry[field])
}

useOutbox.subscribe(({ entries }, { entries: before }) => {
  if (entries === before) return
  const words = entries.filter((entry) => !hasOwnFile(entry))
  const text = words.length ? JSON.stringify(words.map(written)) : null
  writeText(KEY, text)
  if (readText(KEY) !== text) {
    // Storage is full, and what stands there is out of date. The database has more room.
    removeText(KEY)
    for (const entry of words) if (!inDatabase().has(entry.clientId)) void keepInDatabase(entry)
  }
  for (const entry of entries) if (inDatabase().has(entry.clientId) && hasChanged(entry, before)) void keepInDatabase(entry)
  const left = new Set(entries.map(({ clientId }) => clientId))
  for (const { clientId } of before) if (!left.has(clientId) && inDatabase().delete(clientId)) void dropLetter(clientId)
})

/** What an address of a recording or a picture leads to. */
export async function fileOf({ src, blob }: { src: string; blob?: Blob }): Promise<Blob> {
  if (blob) return blob
  const reply = await fetch(src)
  if (!reply.ok) throw new Error('chat: the file can’t be read')
  return reply.blob()
}

/** For a message whose file lives no longer than this page. */
export async function keepOwnFile(entry: OutboxEntry): Promise<void> {
  if (hasOwnFile(entry)) await keepInDatabase(entry)
}

/** Brings back what the last run has left in the database. */
export async function restoreLetters(): Promise<void> {
  const owner = keptOwner() ?? ''
  const found = await readLetters(owner)
  if (owner !== (keptOwner() ?? '')) return
  const restored = found.flatMap(({ letter, file }) => {
    const entry = read(fieldsOf(letter))
    if (!entry) return []
    inDatabase().add(entry.clientId)
    const { voice, photo } = entry.extra
    if (entryOf(entry.clientId) || (!file && (voice || hasOwnFile(entry)))) return []
    if (!file) return entry
    const src = URL.createObjectURL(file)
    const thing = voice ? { voice: { ...voice, src, blob: file } } : photo && { photo: { ...photo, src } }
    return { ...entry, extra: { ...entry.extra, ...thing } }
  })
  if (restored.length)
    useOutbox.setState(({ entries }) => ({ entries: [...entries, ...restored].sort((one, other) => one.place - other.place) }))
}

export const entryOf = (clientId: string) => useOutbox.getState().entries.find((entry) => entry.clientId === clientId)
export const entriesOf = (threadId: number) => useOutbox.getState().entries.filter((entry) => entry.threadId === threadId)
export const hasUnsent = (threadId: number): boolean => useOutbox.getState().entries.some((entry) => entry.threadId === threadId)

export const changeEntries = (test: (entry: OutboxEntry) => unknown, fields: Partial<OutboxEntry>): void =>
  useOutbox.setState((state) =>
    state.entries.some(test) ? { entries: state.entries.map((entry) => (test(entry) ? { ...entry, ...fields } : entry)) } : state,
  )

const bubbles = new WeakMap<OutboxEntry, ChatMessage>()

/** The unsent messages of a conversation as it shows them. */
export function waitingIn(threadId: number): ChatMessage[] {
  const isGoing = useOutbox.getState().going.includes(threadId)
  return entriesOf(threadId).flatMap((entry) => {
    const { clientId, body, extra, at, refused, shownAs } = entry
    if (shownAs) return []
    const state = refused === 'media_cap' ? 'held' : refused || !isGoing ? 'failed' : 'sending'
    const known = bubbles.get(entry)
    if (known?.state === state) return known
    const text = bilingual(extra.sticker?.char ?? body)
    const kind = THINGS.find((thing) => extra[thing])
    const bubble: ChatMessage = { id: clientId, mine: true, text, at, seen: false, state, refused, kind, ...extra }
    bubbles.set(entry, bubble)
    return bubble
  })
}
