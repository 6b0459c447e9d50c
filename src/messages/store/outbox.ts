import { create } from 'zustand'
import { ApiError } from '#/core/net/apiClient'
import { serverNow } from '#/core/net/serverClock'
import { forgetWithOwner, keptOwner } from '#/lib/keptStore'
import { fieldsOf, listOf, numberOf, textOf } from '#/lib/readFields'
import { readText, writeText } from '#/lib/storedText'
import type {
  ApiMessage,
  ChatGame,
  ChatMessage,
  ChatPhoto,
  ChatSticker,
  ChatVoice,
  MessageState,
  Refusal,
  ReplyRef,
  SharedPost,
} from '#/messages/records'
import { useWalletStore } from '#/rewards/walletStore'
import { bilingual } from '#/ui/i18n/bilingual'
import { deleteServerMessage, type Letter, postGameMessage, postMultipartMessage, postStickerMessage, postTextMessage } from './chatApi'
import { dropFile, keepFile, readFiles } from './recordings'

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
  state: MessageState
  refused?: Refusal
  /** Until then, by its own clock, the server takes no more of these. */
  until?: number
  /** The server's copy that seems to be this one, while its answer is awaited. */
  shownAs?: string
}

interface OutboxState {
  /** In the order in which they were written. */
  entries: readonly OutboxEntry[]
}

const KEY = 'kv.outbox'
const now = () => Date.now()

/** Of a recording, or a picture that only this page has, the file is kept elsewhere. */
const hasOwnFile = ({ extra: { voice, photo } }: OutboxEntry) => !!voice || /^(blob|data):/.test(photo?.src ?? '')

const written = ({ clientId, threadId, replyId, body, extra, at, refused, until }: OutboxEntry) => ({
  clientId,
  threadId,
  replyId,
  body,
  extra: Object.keys(extra).length ? extra : undefined,
  at,
  refused,
  until,
  owner: keptOwner() ?? undefined,
})

function read(value: unknown): OutboxEntry[] {
  const { clientId, threadId, replyId, body, extra, at, refused, until, owner } = fieldsOf(value)
  const thread = numberOf(threadId)
  if (!textOf(clientId) || thread === null || (owner !== undefined && owner !== keptOwner())) return []
  return [
    {
      clientId: clientId as string,
      threadId: thread,
      replyId: numberOf(replyId) ?? undefined,
      body: textOf(body) ?? '',
      extra: fieldsOf(extra),
      at: numberOf(at) ?? now(),
      state: refused === 'media_cap' ? 'held' : 'failed',
      refused: (textOf(refused) as Refusal | null) ?? undefined,
      until: numberOf(until) ?? undefined,
    },
  ]
}

function readStored(): OutboxEntry[] {
  try {
    return (listOf<unknown>(JSON.parse(readText(KEY) ?? '[]'), 'object') ?? []).flatMap(read)
  } catch {
    return []
  }
}

/** What the person has written and the server doesn't have. That of the last run stands here before anything is written. */
export const useOutbox = create<OutboxState>(() => ({ entries: [] }))
forgetWithOwner(useOutbox)
useOutbox.setState({ entries: readStored() })
useOutbox.subscribe(({ entries }, { entries: before }) => {
  const texts = entries.filter((entry) => !hasOwnFile(entry))
  writeText(KEY, texts.length ? JSON.stringify(texts.map(written)) : null)
  const ids = new Set(entries.map(({ clientId }) => clientId))
  for (const entry of before) if (!ids.has(entry.clientId) && hasOwnFile(entry)) void dropFile(entry.clientId)
})

const entryOf = (clientId: string) => useOutbox.getState().entries.find((entry) => entry.clientId === clientId)
const entriesOf = (threadId: number) => useOutbox.getState().entries.filter((entry) => entry.threadId === threadId)
export const hasUnsent = (threadId: number): boolean => useOutbox.getState().entries.some((entry) => entry.threadId === threadId)

const change = (clientId: string, fields: Partial<OutboxEntry>) =>
  useOutbox.setState(({ entries }) => ({
    entries: entries.map((entry) => (entry.clientId === clientId ? { ...entry, ...fields } : entry)),
  }))
const remove = (test: (entry: OutboxEntry) => boolean) =>
  useOutbox.setState((state) => (state.entries.some(test) ? { entries: state.entries.filter((entry) => !test(entry)) } : state))

const bubbles = new WeakMap<OutboxEntry, ChatMessage>()
function bubbleOf(entry: OutboxEntry): ChatMessage {
  const { clientId, body, extra, at, state, refused } = entry
  const text = bilingual(extra.sticker?.char ?? body)
  const kind = THINGS.find((thing) => extra[thing])
  const bubble = bubbles.get(entry) ?? { id: clientId, mine: true, text, at, seen: false, state, refused, kind, ...extra }
  bubbles.set(entry, bubble)
  return bubble
}

/** The unsent messages of a conversation as it shows them. */
export const waitingIn = (threadId: number): ChatMessage[] =>
  entriesOf(threadId)
    .filter(({ shownAs }) => !shownAs)
    .map(bubbleOf)

let count = 0
const base36 = (value: number) => value.toString(36)
/** The name of a message until it has a number, and the key of every attempt to send it. */
export const newClientId = (): string => `me-${base36(now())}-${base36(++count)}-${Math.random().toString(36).slice(2, 6)}`

/** Takes a message to send it as soon as those written before it have gone. */
export function post(threadId: number, body: string, extra: SendExtra): void {
  const replyId = Number(extra.replyTo?.id) || undefined
  const entry: OutboxEntry = { clientId: newClientId(), threadId, replyId, body, extra, at: now(), state: 'sending' }
  useOutbox.setState(({ entries }) => ({ entries: [...entries, entry] }))
  if (hasOwnFile(entry)) void keepOwnFile(entry)
  queueMicrotask(() => sendNext(threadId))
}

async function keepOwnFile(entry: OutboxEntry): Promise<void> {
  try {
    const file = await fileOf(entry.extra.voice ?? entry.extra.photo!)
    const { voice } = entry.extra
    const letter = written(voice ? { ...entry, extra: { ...entry.extra, voice: { ...voice, blob: undefined } } } : entry)
    if (entryOf(entry.clientId)) await keepFile(entry.clientId, keptOwner() ?? '', letter, file)
  } catch {
    // it can still be sent in this run
  }
}

/** Brings back the unsent recordings and pictures of the last run. */
export async function restoreFiles(): Promise<void> {
  const owner = keptOwner() ?? ''
  const found = await readFiles(owner)
  if (owner !== (keptOwner() ?? '')) return
  const restored = found.flatMap(({ letter, file }) =>
    read(letter).flatMap((entry) => {
      if (entryOf(entry.clientId)) return []
      const src = URL.createObjectURL(file)
      const { voice, photo } = entry.extra
      return {
        ...entry,
        extra: { ...entry.extra, ...(voice ? { voice: { ...voice, src, blob: file } } : photo && { photo: { ...photo, src } }) },
      }
    }),
  )
  if (restored.length) useOutbox.setState(({ entries }) => ({ entries: [...entries, ...restored].sort((a, b) => a.at - b.at) }))
}

interface OutboxEars {
  /** The server has it. */
  stored: (threadId: number, message: ApiMessage) => void
  /** The server says no. `isNews`: the person hasn't heard of it yet. */
  refused: (why: Refusal, reply: unknown, isNews: boolean) => void
}
let ears: OutboxEars | null = null
/** For the store above, in which the sent ones go on. */
export const hearOutbox = (given: OutboxEars): void => {
  ears = given
}

interface Run {
  attempts: number
  /** The person hasn't heard of a refusal yet. */
  isNews: boolean
  isRunning?: boolean
  timer?: ReturnType<typeof setTimeout>
}
const runs = new Map<string, Run>()
const isBusy = ({ clientId }: OutboxEntry) => {
  const run = runs.get(clientId)
  return !!run && (run.isRunning || run.timer !== undefined)
}
function stopWaiting(clientId: string): void {
  const run = runs.get(clientId)
  clearTimeout(run?.timer)
  if (run) run.timer = undefined
}

/** Pauses after the first, second… attempt that failed. After the last of them only an occasion or the person begins anew. */
export const RETRY_AFTER_MS = [2000, 5000, 15_000, 45_000]

/** One after another, so that they arrive in the order in which they were written. */
function sendNext(threadId: number): void {
  const entries = entriesOf(threadId)
  const next = entries.some(isBusy) ? undefined : entries.find(({ state }) => state === 'sending')
  if (next) void attempt(next)
}

async function attempt(entry: OutboxEntry): Promise<void> {
  const { clientId, threadId } = entry
  const run: Run = runs.get(clientId) ?? { attempts: 0, isNews: true }
  runs.set(clientId, run)
  run.attempts++
  run.isRunning = true
  try {
    const message = await postChatMessage(entry)
    run.isRunning = false
    // Not for somebody who has come in since.
    if (entryOf(clientId) || withdrawn.has(clientId)) ears?.stored(threadId, { ...message, client_id: clientId })
    settle(clientId)
  } catch (error) {
    run.isRunning = false
    if (entryOf(clientId)) fail(entry, run, error)
  }
  if (!entryOf(clientId)) runs.delete(clientId)
  sendNext(threadId)
}

const REFUSALS: readonly string[] = ['media_cap', 'chat_cap', 'gold_required', 'voice_too_long', 'voice_too_large'] satisfies Refusal[]
const HOUR_MS = 3_600_000

function fail({ clientId }: OutboxEntry, run: Run, error: unknown): void {
  const code = error instanceof ApiError ? error.code : null
  if (code && REFUSALS.includes(code)) {
    const refused = code as Refusal
    const reply = (error as ApiError).body
    const pause = refused === 'media_cap' ? 24 * HOUR_MS : refused === 'chat_cap' ? HOUR_MS : null
    const until = pause === null ? undefined : (numberOf(fieldsOf(reply).resets_at) ?? serverNow() + pause)
    change(clientId, { state: refused === 'media_cap' ? 'held' : 'failed', refused, until, shownAs: undefined })
    ears?.refused(refused, reply, run.isNews)
    run.isNews = false
    return
  }
  const pause = RETRY_AFTER_MS[run.attempts - 1]
  if (pause !== undefined && navigator.onLine !== false) run.timer = setTimeout(() => start(clientId), pause)
  change(clientId, { state: 'failed', shownAs: undefined })
}

function start(clientId: string): void {
  const entry = entryOf(clientId)
  if (!entry || runs.get(clientId)?.isRunning) return
  stopWaiting(clientId)
  if (entry.state !== 'sending') change(clientId, { state: 'sending', refused: undefined, until: undefined })
  sendNext(entry.threadId)
}

/** With as many attempts as in the beginning. `isAsked`: by the person, who hears again why it can't go. */
export function retryEntry(clientId: string, isAsked = false): void {
  const run = runs.get(clientId)
  if (run) run.attempts = 0
  if (run && isAsked) run.isNews = true
  start(clientId)
}

/** Whether the server may take it by now. */
function mayGo({ refused, until = 0 }: OutboxEntry): boolean {
  if (!refused) return true
  if (useWalletStore.getState().gold) return refused !== 'voice_too_large'
  return (refused === 'media_cap' || refused === 'chat_cap') && until <= serverNow()
}

/** Sends what waits, but for what has its next attempt already, or can't go yet. */
export function retryEntries(): void {
  for (const entry of useOutbox.getState().entries) if (!isBusy(entry) && mayGo(entry)) retryEntry(entry.clientId)
}

/** Ends the waiting for messages that the server has. */
export function settle(...clientIds: string[]): void {
  for (const clientId of clientIds) {
    stopWaiting(clientId)
    if (!runs.get(clientId)?.isRunning) runs.delete(clientId)
  }
  remove(({ clientId }) => clientIds.includes(clientId))
}

/** Taken back by their writer after an attempt: the server may have them all the same. */
const withdrawn = new Set<string>()

/** Takes an unsent message back. False: it isn't waiting here. */
export function withdraw(clientId: string): boolean {
  const entry = entryOf(clientId)
  if (!entry) return false
  if (runs.has(clientId)) withdrawn.add(clientId)
  settle(clientId)
  sendNext(entry.threadId)
  return true
}

/** Whether a message that has come was taken back before. Then it is removed from the server too, and nobody is shown it. */
export function isWithdrawn(threadId: number, { id, clientId }: ChatMessage): boolean {
  if (!clientId || !withdrawn.has(clientId)) return false
  deleteServerMessage(threadId, id, `${clientId}-x`).catch(() => {})
  return true
}

/** An own message has come without the name that it had here: while it is on its way, it stands for the first that says the same. */
export function recognise(threadId: number, { id, text }: ChatMessage): void {
  const bubble = waitingIn(threadId).find((waiting) => waiting.state === 'sending' && waiting.text.fa === text.fa)
  if (bubble) change(bubble.id, { shownAs: id })
}

/** Those of a conversation that its owner deletes. */
export const withdrawAll = (threadId: number): void => {
  for (const { clientId } of entriesOf(threadId)) withdraw(clientId)
}

async function fileOf({ src, blob }: { src: string; blob?: Blob }): Promise<Blob> {
  if (blob) return blob
  const reply = await fetch(src)
  if (!reply.ok) throw new Error('chat: the file can’t be read')
  return reply.blob()
}

async function postChatMessage(entry: OutboxEntry): Promise<ApiMessage> {
  const { body, extra } = entry
  const { voice, photo, post, sticker, game } = extra
  if (voice) {
    const payload = { duration: Math.round(voice.duration), peaks: voice.peaks.map((peak) => Math.round(peak * 100)) }
    return postMultipartMessage(entry, { kind: 'voice', file: await fileOf(voice), payload })
  }
  if (photo) return postMultipartMessage(entry, { kind: 'photo', file: await fileOf(photo), text: body })
  if (post) return postMultipartMessage(entry, { kind: 'post', payload: { post_id: post.id }, text: body })
  if (sticker?.code) return postStickerMessage(entry, sticker.set ?? 'noto', sticker.code)
  if (game) return postGameMessage(entry, game)
  return postTextMessage(entry, body || (sticker?.char ?? ''))
}
