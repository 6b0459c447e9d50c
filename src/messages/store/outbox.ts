import { serverNow } from '#/core/clock/serverClock'
import { ApiError } from '#/core/net/apiClient'
import { countAttempt, hasResponse, MAX_ATTEMPTS, timesPutBack } from '#/core/net/attempts'
import { mayHaveSucceeded } from '#/core/net/failure'
import { type UnsentData, waitForState } from '#/core/session/leaving'
import { currentAccountId } from '#/core/session/sessionStore'
import { perUserMemory } from '#/core/storage/persistedStore'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { DAY, HOUR, pause, SECOND } from '#/lib/time'
import type { ChatMessage, Refusal } from '#/messages/records'
import type { ApiMessage } from '#/messages/wire'
import { useWalletStore } from '#/rewards/walletStore'
import { queueMessageDeletion } from './changes'
import {
  changeEntries,
  entriesOf,
  entryOf,
  type OutboxEntry,
  rememberWithdrawn,
  restoreUnsentMessages,
  type SendExtra,
  useOutbox,
  useWithdrawnMessages,
  waitingIn,
  wasWithdrawn,
} from './outboxStore'
import { postOutboxEntry, refusalOf } from './postOutboxEntry'

/*
 * Each conversation has one queue. Its messages are sent one after another, in the order in which they were written, also after a restart.
 * A message without a response blocks those behind it until its tries are used up. A slow or failed upload lets the others pass and then
 * appears below them, for both users.
 *
 * A message fails when the server refuses it. It also fails if its tries are used up, the server has accepted a later message, one more try
 * fails, and it isn't among the newest messages on the server. Without an accepted later message, the server may be accepting none at all.
 */

let count = 0
const base36 = (value: number) => value.toString(36)
/** The id of a message until the server assigns one, and the idempotency key of every attempt to send it. */
export const newClientId = (): string => `me-${base36(serverNow())}-${base36(++count)}-${Math.random().toString(36).slice(2, 6)}`

interface OutboxCallbacks {
  /** The server has stored the message. */
  stored: (threadId: number, message: ApiMessage) => void
  /** The server has refused the message. `isNews`: the user hasn't been told yet. */
  refused: (why: Refusal, reply: unknown, isNews: boolean) => void
  /** A message was withdrawn, and it is unknown whether it has arrived. */
  unsure: () => void
  /** Loads the newest messages of a conversation and passes them to `arrive`. False: they couldn't be loaded. */
  look: (threadId: number) => Promise<boolean>
}
const callbacks: Partial<OutboxCallbacks> = {}
/** Registers callbacks of the modules that import this one. */
export const provideOutboxCallbacks = (given: Partial<OutboxCallbacks>): void => void Object.assign(callbacks, given)

interface Queue {
  /** Failed rounds in a row. Each round tries every message at most once. */
  rounds: number
  /** Messages that have failed in this round. They wait for the next one and no longer block the others. */
  tried: Set<string>
  /** The message whose response the others wait for. */
  sending?: string
  timer?: ReturnType<typeof setTimeout>
}
const queues = perUserMemory(() => new Map<number, Queue>())
function queueOf(threadId: number): Queue {
  const queue = queues().get(threadId) ?? { rounds: 0, tried: new Set() }
  queues().set(threadId, queue)
  return queue
}

/**
 * Pauses in ms after the first, second… failed round. After the last one, sending restarts only on an event such as `online`, or when the
 * user retries.
 */
export const RETRY_AFTER_MS = [2000, 5000, 15_000, 45_000]
/** How long text waits for the photo or recording before it. */
export const FILE_TIMEOUT = { ms: 10 * SECOND }

const inFlight = new Set<string>()
const isInFlight = ({ clientId }: OutboxEntry) => inFlight.has(clientId)
const hasFile = ({ extra }: OutboxEntry) => !!(extra.voice ?? extra.photo)

function nextOf(threadId: number): OutboxEntry | undefined {
  const { tried } = queueOf(threadId)
  const waiting = entriesOf(threadId).filter(({ refused }) => !refused)
  /** Files are sent one at a time. A reply waits until the quoted message has an id, unless that may never get one. */
  const mustWait = (entry: OutboxEntry) =>
    waiting.some((other) =>
      other.clientId === entry.extra.replyTo?.id ? !timesPutBack(other.tries) : isInFlight(other) && hasFile(other) && hasFile(entry),
    )
  return waiting.find((entry) => !isInFlight(entry) && !tried.has(entry.clientId) && !mustWait(entry))
}
const isGoing = (threadId: number) => entriesOf(threadId).some(isInFlight)
const showGoing = (threadId: number, goes: boolean) =>
  useOutbox.setState((state) => {
    const others = state.going.filter((id) => id !== threadId)
    return goes === others.length < state.going.length ? state : { going: goes ? [...others, threadId] : others }
  })

/**
 * Recordings from the last run may be older than new messages, so sending waits for them. The timeout is for a database that never
 * responds.
 */
export const unsentMessagesRestored = perUserMemory(() => Promise.race([restoreUnsentMessages(), pause(3 * SECOND)]))

/** Sends the next message, unless the response to the previous one is still pending. */
async function run(threadId: number): Promise<void> {
  const queue = queueOf(threadId)
  clearTimeout(queue.timer)
  queue.timer = undefined
  // Another phone has ended the session. Waiting messages are sent after the next sign-in.
  if (!currentAccountId()) return showGoing(threadId, false)
  showGoing(threadId, isGoing(threadId) || nextOf(threadId) !== undefined)
  await unsentMessagesRestored()
  if (queue.sending && entryOf(queue.sending)) return
  const next = nextOf(threadId)
  if (!next) return queue.tried.size ? endRound(threadId) : undefined
  const { clientId } = next
  queue.sending = clientId
  const letPast = () => {
    if (queue.sending !== clientId) return
    queue.sending = undefined
    void run(threadId)
  }
  const patience = hasFile(next) ? setTimeout(letPast, FILE_TIMEOUT.ms) : undefined
  const isThrough = await attempt(next)
  clearTimeout(patience)
  if (queue.sending === clientId) queue.sending = undefined
  if (isThrough) return goOn(threadId)
  const entry = entryOf(clientId)
  // Its echo arrived first, or the user withdrew it. The next message is already being sent.
  if (!entry) return
  // A large file may fail where other messages get through.
  if (!timesPutBack(entry.tries) && !hasFile(entry)) return endRound(threadId)
  queue.tried.add(clientId)
  // The next message gets its own rounds.
  if (entry.tries === MAX_ATTEMPTS && nextOf(threadId)) queue.rounds = 0
  return run(threadId)
}

function endRound(threadId: number): void {
  const queue = queueOf(threadId)
  clearTimeout(queue.timer)
  const wait = RETRY_AFTER_MS[queue.rounds++]
  if (wait !== undefined && navigator.onLine !== false) queue.timer = setTimeout(beginRound, wait, threadId)
  showGoing(threadId, isGoing(threadId))
}

function beginRound(threadId: number): void {
  queueOf(threadId).tried.clear()
  void run(threadId)
}

/** Tries all messages now, with the full number of rounds. */
function begin(threadId: number): void {
  queueOf(threadId).rounds = 0
  beginRound(threadId)
}

/** Like `begin`, but messages that have just failed wait for the next round, so that text doesn't wait again behind a failing upload. */
function goOn(threadId: number): Promise<void> {
  queueOf(threadId).rounds = 0
  return run(threadId)
}

/** Returns false if the server neither accepted nor refused the message. */
async function attempt(entry: OutboxEntry): Promise<boolean> {
  const { clientId, threadId } = entry
  inFlight.add(clientId)
  try {
    const message = await postOutboxEntry(entry)
    inFlight.delete(clientId)
    // Not if another user has signed in since.
    if (entryOf(clientId) || wasWithdrawn(clientId)) callbacks.stored?.(threadId, { ...message, client_id: clientId })
    arrive([{ id: String(message.id), clientId }])
    return true
  } catch (error) {
    inFlight.delete(clientId)
    const refused = refusalOf(error)
    if (refused) refuse(clientId, refused, error)
    else if (wasWithdrawn(clientId)) callbacks.unsure?.()
    else noteFailure(clientId, error)
    return refused !== null
  }
}

const change = (clientId: string, fields: Partial<OutboxEntry>) => changeEntries((one) => one.clientId === clientId, fields)

function noteFailure(clientId: string, error: unknown): void {
  const entry = entryOf(clientId)
  if (!entry) return
  const tries = countAttempt(entry.tries, error)
  const isCounted = tries > (entry.tries ?? 0)
  const isUnsure = entry.isUnsure || mayHaveSucceeded(error)
  change(clientId, { shownAs: undefined, tries, isBroken: !isCounted && !hasResponse(error), isUnsure })
  if (isCounted && entry.isOvertaken && timesPutBack(tries)) void giveUp(entry)
}

/** Marks a message as failed, unless it has arrived and only the responses were lost. */
async function giveUp({ clientId, threadId }: OutboxEntry): Promise<void> {
  if (!(await callbacks.look?.(threadId))) return
  const entry = entryOf(clientId)
  // The user may have sent it again meanwhile.
  if (entry?.isOvertaken && !entry.refused && !isInFlight(entry)) change(clientId, { refused: 'rejected', shownAs: undefined })
}

function refuse(clientId: string, refused: Refusal, error: unknown): void {
  const entry = entryOf(clientId)
  if (!entry) return
  const reply = error instanceof ApiError ? error.body : null
  const wait = refused === 'media_cap' ? DAY : refused === 'chat_cap' ? HOUR : 0
  const until = numberOf(fieldsOf(reply).resets_at) ?? serverNow() + wait
  // The server knows of a game invitation without its card. Sent again later, the card would be about a game that is over.
  const isCard = !!entry.extra.game
  if (isCard) settle(clientId)
  else change(clientId, { refused, until, shownAs: undefined })
  callbacks.refused?.(refused, reply, entry.until === undefined && !isCard)
}

/** Queues a message behind those written before it. */
export function post(threadId: number, body: string, extra: SendExtra): void {
  const at = Math.max(serverNow(), (entriesOf(threadId).at(-1)?.at ?? 0) + 1)
  const replyId = Number(extra.replyTo?.id) || undefined
  const entry: OutboxEntry = { clientId: newClientId(), threadId, replyId, body, extra, at }
  useOutbox.setState(({ entries }) => ({ entries: [...entries, entry] }))
  void goOn(threadId)
}

/** Sends a message again for the user, in order with all others that the same limit has held up. */
export function sendAgain(threadId: number, clientId: string): void {
  const refused = entryOf(clientId)?.refused
  const goesAlong = (entry: OutboxEntry) =>
    refused && entry.threadId === threadId && (refused === 'rejected' ? entry.clientId === clientId : entry.refused === refused)
  const anew = { refused: undefined, until: undefined, tries: undefined, isBroken: undefined, isOvertaken: undefined, isUnsure: undefined }
  changeEntries(goesAlong, anew)
  begin(threadId)
}

/** Whether the server may accept a refused message by now. */
function mayGo({ refused, until = 0 }: OutboxEntry): boolean {
  if (refused === 'media_cap' || refused === 'chat_cap') return useWalletStore.getState().gold || until <= serverNow()
  return (refused === 'gold_required' || refused === 'voice_too_long') && useWalletStore.getState().gold
}

/** Sends all waiting messages now instead of at the next round, except those that the server would still refuse. */
export function retryEntries(): void {
  changeEntries(mayGo, { refused: undefined })
  for (const threadId of new Set(useOutbox.getState().entries.map((entry) => entry.threadId))) begin(threadId)
}

export const unsentMessages: UnsentData = {
  called: 'leave.messages',
  count: async () => {
    await unsentMessagesRestored()
    return useOutbox.getState().entries.length
  },
  send: () => {
    retryEntries()
    return waitForState(useOutbox, ({ going }) => !going.length)
  },
}

/** The server has stored these messages. Replies to the user's own ones can now refer to them by id. */
export function arrive(messages: readonly Pick<ChatMessage, 'id' | 'clientId'>[]): void {
  const delivered = messages.flatMap(({ id, clientId }) => (clientId && entryOf(clientId) ? { id, clientId } : []))
  for (const { id, clientId } of delivered) {
    changeEntries(({ extra }) => extra.replyTo?.id === clientId, { replyId: Number(id) })
    const { threadId, at } = entryOf(clientId)!
    for (const entry of entriesOf(threadId)) if (entry.at < at && !entry.refused && !isInFlight(entry)) overtake(entry)
  }
  settle(...delivered.map(({ clientId }) => clientId))
}

/** Notes that the server has accepted a message behind this one. */
function overtake(entry: OutboxEntry): void {
  const { clientId, threadId, isBroken, isOvertaken } = entry
  // So the server can be reached, and a connection that broke for this message counts as a try.
  const tries = (entry.tries ?? 0) + Number(isBroken ?? false)
  if (!tries) return
  change(clientId, { tries, isBroken: false, isOvertaken: true })
  if (!timesPutBack(tries)) return
  if (!isOvertaken) queueOf(threadId).tried.delete(clientId)
  else if (isBroken) void giveUp(entry)
}

/** Removes messages from the queue and sends the next ones. */
function settle(...clientIds: string[]): void {
  const settled = clientIds.flatMap((clientId) => entryOf(clientId) ?? [])
  if (!settled.length) return
  useOutbox.setState(({ entries }) => ({ entries: entries.filter((entry) => !settled.includes(entry)) }))
  for (const threadId of new Set(settled.map((entry) => entry.threadId))) void goOn(threadId)
}

/** Withdraws unsent messages. Returns false if none of them is in the queue. */
export function withdraw(...clientIds: string[]): boolean {
  const entries = clientIds.flatMap((clientId) => entryOf(clientId) ?? [])
  if (!entries.length) return false
  rememberWithdrawn(...entries)
  settle(...clientIds)
  callbacks.unsure?.()
  return true
}

/** Removes the refused messages of a conversation whose other user has deleted their account. */
export const dropRefused = (threadId: number): void =>
  settle(...entriesOf(threadId).flatMap(({ clientId, refused }) => (refused ? clientId : [])))

/** Withdraws all unsent messages of a conversation that the user deletes. */
export const withdrawAll = (threadId: number): boolean => withdraw(...entriesOf(threadId).map(({ clientId }) => clientId))

/** Whether a message that has arrived was withdrawn before. If so, it is also deleted on the server and never shown. */
export function isWithdrawn(threadId: number, { id, clientId, deleted }: ChatMessage): boolean {
  if (!clientId || !wasWithdrawn(clientId)) return false
  if (!deleted) queueMessageDeletion(threadId, id)
  return true
}

/** Withdrawn messages that may have arrived anyway. */
export const unsureMessages = () =>
  useWithdrawnMessages.getState().messages.filter(({ clientId, isSought }) => !isSought && !inFlight.has(clientId))
/** Notes that these messages aren't on the server, or no longer. */
export function noteSought(sought: ReturnType<typeof unsureMessages>): void {
  useWithdrawnMessages.setState(({ messages }) => ({
    messages: messages.map((one) => (sought.includes(one) ? { ...one, isSought: true } : one)),
  }))
}

/**
 * One of the user's own messages has arrived without its client id. While the original is being sent, it replaces the first one with the
 * same text.
 */
export function recognise(threadId: number, { id, text }: ChatMessage): void {
  const bubble = waitingIn(threadId).find((waiting) => waiting.state === 'sending' && waiting.text === text)
  if (bubble) changeEntries(({ clientId }) => clientId === bubble.id, { shownAs: id })
}
