import { ApiError } from '#/core/net/apiClient'
import { untilStore, type Waiting } from '#/core/net/leaving'
import { serverNow } from '#/core/net/serverClock'
import { signedInAs } from '#/core/net/sessionStore'
import { countTry, isAnswered, MOST_TRIES, placesLost } from '#/core/net/tries'
import { ownMemory } from '#/lib/keptStore'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { DAY, HOUR, pause, SECOND } from '#/lib/time'
import type { ChatMessage, Refusal } from '#/messages/records'
import type { ApiMessage } from '#/messages/wire'
import { useWalletStore } from '#/rewards/walletStore'
import { tellDeletion } from './changes'
import {
  changeEntries,
  entriesOf,
  entryOf,
  isTakenBack,
  keepOwnFile,
  type OutboxEntry,
  rememberTakenBack,
  restoreLetters,
  type SendExtra,
  useOutbox,
  useTakenBack,
  waitingIn,
} from './outboxStore'
import { postLetter, refusalOf } from './postLetter'

/*
 * Every conversation has one queue: its messages go one after another, in the order in which they were written, also over a restart. One
 * that finds no answer holds up those behind it until its tries are used up. A file that takes its time, or breaks off, lets others go ahead
 * and then stands below them, as both sides see it.
 *
 * A message is given up, and shown as not sent, when the server refuses it. Or when it takes one behind it, and this one, whose tries are
 * used up, fails once more and isn't among the newest messages either: before that the server may have taken nothing from anybody.
 */

let count = 0
const base36 = (value: number) => value.toString(36)
/** The name of a message until it has a number, and the key of every attempt to send it. */
export const newClientId = (): string => `me-${base36(serverNow())}-${base36(++count)}-${Math.random().toString(36).slice(2, 6)}`

interface OutboxEars {
  /** The server has it. */
  stored: (threadId: number, message: ApiMessage) => void
  /** The server says no. `isNews`: the person hasn't heard of it yet. */
  refused: (why: Refusal, reply: unknown, isNews: boolean) => void
  /** Something was taken back, and nobody knows whether it has arrived. */
  unsure: () => void
  /** Reads the newest messages of a conversation and lets them `arrive`. False: they can't be had. */
  look: (threadId: number) => Promise<boolean>
}
const ears: Partial<OutboxEars> = {}
/** For those above, in whose hands messages go on. */
export const hearOutbox = (given: Partial<OutboxEars>): void => void Object.assign(ears, given)

interface Queue {
  /** In a row that brought nothing. In each, every message has one attempt at most. */
  rounds: number
  /** Those that no longer hold up the others, and wait for the next round themselves. */
  tried: Set<string>
  /** Whose answer the others wait for. */
  sending?: string
  timer?: ReturnType<typeof setTimeout>
}
const queues = ownMemory(() => new Map<number, Queue>())
function queueOf(threadId: number): Queue {
  const queue = queues().get(threadId) ?? { rounds: 0, tried: new Set() }
  queues().set(threadId, queue)
  return queue
}

/** Pauses after the first, second… round that failed. After the last of them only an occasion or the person begins anew. */
export const RETRY_AFTER_MS = [2000, 5000, 15_000, 45_000]
/** So long words wait for the photo or recording before them. */
export const FILE_PATIENCE = { ms: 10 * SECOND }

const underWay = new Set<string>()
const isUnderWay = ({ clientId }: OutboxEntry) => underWay.has(clientId)
const hasFile = ({ extra }: OutboxEntry) => !!(extra.voice ?? extra.photo)

function nextOf(threadId: number): OutboxEntry | undefined {
  const { tried } = queueOf(threadId)
  const waiting = entriesOf(threadId).filter(({ refused }) => !refused)
  /** Files go one by one, and an answer when what it answers has a number, unless that may never get one. */
  const mustWait = (entry: OutboxEntry) =>
    waiting.some((other) =>
      other.clientId === entry.extra.replyTo?.id ? !placesLost(other.tries) : isUnderWay(other) && hasFile(other) && hasFile(entry),
    )
  return waiting.find((entry) => !isUnderWay(entry) && !tried.has(entry.clientId) && !mustWait(entry))
}
const isGoing = (threadId: number) => entriesOf(threadId).some((entry) => isUnderWay(entry) && !entry.refused)
const showGoing = (threadId: number, goes: boolean) =>
  useOutbox.setState((state) => {
    const others = state.going.filter((id) => id !== threadId)
    return goes === others.length < state.going.length ? state : { going: goes ? [...others, threadId] : others }
  })

/** A recording of the last run may have been said before what is written now. A database that never answers mustn't silence anybody. */
const restored = ownMemory(() => ({ done: Promise.race([restoreLetters(), pause(3 * SECOND)]) }))
export const lettersRestored = (): Promise<void> => restored().done

/** Sends the next one, unless that before it is still awaited. */
async function run(threadId: number): Promise<void> {
  const queue = queueOf(threadId)
  clearTimeout(queue.timer)
  queue.timer = undefined
  // Another phone has ended the session. What waits goes out after the next sign-in.
  if (!signedInAs()) return showGoing(threadId, false)
  showGoing(threadId, isGoing(threadId) || nextOf(threadId) !== undefined)
  await lettersRestored()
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
  const patience = hasFile(next) ? setTimeout(letPast, FILE_PATIENCE.ms) : undefined
  const isThrough = await attempt(next)
  clearTimeout(patience)
  if (queue.sending === clientId) queue.sending = undefined
  if (isThrough) return goOn(threadId)
  const entry = entryOf(clientId)
  // Its echo was quicker, or its writer took it back, and the next one has gone.
  if (!entry) return
  // A large file may break off where others get through.
  if (!placesLost(entry.tries) && !hasFile(entry)) return endRound(threadId)
  queue.tried.add(clientId)
  // The next one gets tries of its own.
  if (entry.tries === MOST_TRIES && nextOf(threadId)) queue.rounds = 0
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

/** Tries everything now, with as many rounds as in the beginning. */
function begin(threadId: number): void {
  queueOf(threadId).rounds = 0
  beginRound(threadId)
}

/** The same, but what has just failed waits for the next round: nobody's words wait again behind an upload that breaks off. */
function goOn(threadId: number): Promise<void> {
  queueOf(threadId).rounds = 0
  return run(threadId)
}

/** False: there was neither a yes nor a no. */
async function attempt(entry: OutboxEntry): Promise<boolean> {
  const { clientId, threadId } = entry
  underWay.add(clientId)
  try {
    const message = await postLetter(entry)
    underWay.delete(clientId)
    // Not for somebody who has come in since.
    if (entryOf(clientId) || isTakenBack(clientId)) ears.stored?.(threadId, { ...message, client_id: clientId })
    arrive([{ id: String(message.id), clientId }])
    return true
  } catch (error) {
    underWay.delete(clientId)
    const refused = refusalOf(error)
    if (refused) refuse(clientId, refused, error)
    else if (isTakenBack(clientId)) ears.unsure?.()
    else noteFailure(clientId, error)
    return refused !== null
  }
}

const change = (clientId: string, fields: Partial<OutboxEntry>) => changeEntries((one) => one.clientId === clientId, fields)

function noteFailure(clientId: string, error: unknown): void {
  const entry = entryOf(clientId)
  if (!entry) return
  const tries = countTry(entry.tries, error)
  const isCounted = tries > (entry.tries ?? 0)
  change(clientId, { shownAs: undefined, tries, isBroken: !isCounted && !isAnswered(error) })
  if (isCounted && entry.isOvertaken && placesLost(tries)) void giveUp(entry)
}

/** Unless it has arrived after all, and only the answers were lost. */
async function giveUp({ clientId, threadId }: OutboxEntry): Promise<void> {
  if (!(await ears.look?.(threadId))) return
  const entry = entryOf(clientId)
  // Meanwhile the person may have asked for it again.
  if (entry?.isOvertaken && !entry.refused && !isUnderWay(entry))
    change(clientId, { refused: 'rejected', isTold: true, shownAs: undefined })
}

function refuse(clientId: string, refused: Refusal, error: unknown): void {
  const entry = entryOf(clientId)
  if (!entry) return
  const reply = error instanceof ApiError ? error.body : null
  const wait = refused === 'media_cap' ? DAY : refused === 'chat_cap' ? HOUR : null
  const until = wait === null ? undefined : (numberOf(fieldsOf(reply).resets_at) ?? serverNow() + wait)
  change(clientId, { refused, until, shownAs: undefined, isTold: true })
  ears.refused?.(refused, reply, !entry.isTold)
}

/** Takes a message to send it as soon as those written before it have gone. */
export function post(threadId: number, body: string, extra: SendExtra): void {
  const { entries } = useOutbox.getState()
  const at = serverNow()
  const place = Math.max(at, (entries.at(-1)?.place ?? 0) + 1)
  const replyId = Number(extra.replyTo?.id) || undefined
  const entry: OutboxEntry = { clientId: newClientId(), threadId, replyId, body, extra, at, place }
  useOutbox.setState({ entries: [...entries, entry] })
  void keepOwnFile(entry)
  void goOn(threadId)
}

const NEVER_TRIED = { tries: undefined, isBroken: undefined, isOvertaken: undefined }

/** The person asks for it. What was refused for the same reason goes along, in its order. */
export function sendAgain(threadId: number, clientId: string): void {
  const refused = entryOf(clientId)?.refused
  const goesAlong = (entry: OutboxEntry) => refused && entry.threadId === threadId && entry.refused === refused
  changeEntries(goesAlong, { ...NEVER_TRIED, refused: undefined, until: undefined, isTold: undefined })
  begin(threadId)
}

/** Whether the server may take by now what it has refused. */
function mayGo({ refused, until = 0 }: OutboxEntry): boolean {
  if (refused === 'media_cap' || refused === 'chat_cap') return useWalletStore.getState().gold || until <= serverNow()
  return (refused === 'gold_required' || refused === 'voice_too_long') && useWalletStore.getState().gold
}

/** Sends what waits now, whenever its next attempt was to be, but for what can't go yet. */
export function retryEntries(): void {
  changeEntries(mayGo, { refused: undefined, until: undefined })
  for (const threadId of new Set(useOutbox.getState().entries.map((entry) => entry.threadId))) begin(threadId)
}

export const messagesWait: Waiting = {
  called: 'leave.messages',
  count: async () => {
    await lettersRestored()
    return useOutbox.getState().entries.length
  },
  send: () => {
    retryEntries()
    return untilStore(useOutbox, ({ going }) => !going.length)
  },
}

/** The server has these, the person's own among them: what answers one of those can name it now. */
export function arrive(messages: readonly Pick<ChatMessage, 'id' | 'clientId'>[]): void {
  const own = messages.flatMap(({ id, clientId }) => (clientId && entryOf(clientId) ? { id, clientId } : []))
  for (const { id, clientId } of own) {
    changeEntries(({ extra }) => extra.replyTo?.id === clientId, { replyId: Number(id) })
    const { threadId, place } = entryOf(clientId)!
    for (const entry of entriesOf(threadId)) if (entry.place < place && !entry.refused && !isUnderWay(entry)) overtake(entry)
  }
  settle(...own.map(({ clientId }) => clientId))
}

/** The server takes what stands behind it. */
function overtake(entry: OutboxEntry): void {
  const { clientId, threadId, isBroken, isOvertaken } = entry
  // So there is a line, and that its own broke counts as a try.
  const tries = (entry.tries ?? 0) + Number(isBroken ?? false)
  if (!tries) return
  if (isBroken || !isOvertaken) change(clientId, { tries, isBroken: false, isOvertaken: true })
  if (!placesLost(tries)) return
  if (!isOvertaken) queueOf(threadId).tried.delete(clientId)
  else if (isBroken) void giveUp(entry)
}

/** Ends the waiting for messages. */
function settle(...clientIds: string[]): void {
  const settled = clientIds.flatMap((clientId) => entryOf(clientId) ?? [])
  if (!settled.length) return
  useOutbox.setState(({ entries }) => ({ entries: entries.filter((entry) => !settled.includes(entry)) }))
  for (const threadId of new Set(settled.map((entry) => entry.threadId))) void goOn(threadId)
}

/** Takes unsent messages back. False: none of them is waiting here. */
export function withdraw(...clientIds: string[]): boolean {
  const entries = clientIds.flatMap((clientId) => entryOf(clientId) ?? [])
  if (!entries.length) return false
  rememberTakenBack(...entries)
  settle(...clientIds)
  ears.unsure?.()
  return true
}

/** Those of a conversation that its owner deletes. */
export const withdrawAll = (threadId: number): boolean => withdraw(...entriesOf(threadId).map(({ clientId }) => clientId))

/** Whether a message that has come was taken back before. Then it is removed from the server too, and nobody is shown it. */
export function isWithdrawn(threadId: number, { id, clientId, deleted }: ChatMessage): boolean {
  if (!clientId || !isTakenBack(clientId)) return false
  if (!deleted) tellDeletion(threadId, id)
  return true
}

/** What was taken back and may have arrived all the same. */
export const unsureMessages = () =>
  useTakenBack.getState().messages.filter(({ clientId, isSought }) => !isSought && !underWay.has(clientId))
/** They aren't on the server, or no longer. */
export function noteSought(sought: ReturnType<typeof unsureMessages>): void {
  useTakenBack.setState(({ messages }) => ({
    messages: messages.map((one) => (sought.includes(one) ? { ...one, isSought: true } : one)),
  }))
}

/** An own message has come without the name that it had here: while it is on its way, it stands for the first that says the same. */
export function recognise(threadId: number, { id, text }: ChatMessage): void {
  const bubble = waitingIn(threadId).find((waiting) => waiting.state === 'sending' && waiting.text.fa === text.fa)
  if (bubble) changeEntries(({ clientId }) => clientId === bubble.id, { shownAs: id })
}
