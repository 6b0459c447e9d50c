import { serverNow } from '#/core/clock/serverClock'
import { ApiError } from '#/core/net/apiErrors'
import { countAttempt, countPostponements, hasResponse, MAX_ATTEMPTS } from '#/core/net/attempts'
import { dedupe } from '#/core/net/dedupe'
import { mayHaveSucceeded } from '#/core/net/failure'
import { hasNetwork } from '#/core/net/reachability'
import { currentAccountId } from '#/core/session/sessionStore'
import { perUserMemory } from '#/core/storage/persistedStore'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { DAY, HOUR, pause, SECOND } from '#/lib/time'
import { type ChatMessage, type Refusal, toChatMessage } from '#/messages/records'
import type { ApiMessage } from '#/messages/wire'
import { fetchMessagesPage } from './chatApi'
import { chatUserId } from './chatUserId'
import { deletedUpTo } from './deletedThreads'
import { withSize } from './merge'
import { changeEntries, entriesOf, entryOf, type OutboxEntry, restoreUnsentMessages, useOutbox } from './outboxStore'
import { postOutboxEntry, refusalOf } from './postOutboxEntry'
import { showActionError } from './showActionError'
import { queueThreadChange } from './threadChanges'
import { showNewMessage, threadById, useThreads } from './threads'
import { deleteIfWithdrawn, noteSought, unsoughtMessages, wasWithdrawn } from './withdrawn'

/*
 * Each conversation has one queue. Its messages are sent one after another, in the order in which they were written, also after a restart.
 * A message without a response blocks those behind it until its tries are used up. A slow or failed upload lets the others pass and then
 * appears below them, for both users.
 *
 * A message fails when the server refuses it. It also fails if its tries are used up, the server has accepted a later message, one more try
 * fails, and it isn't among the newest messages on the server. Without an accepted later message, the server may be accepting none at all.
 */

/** What a message is doing, if it isn't waiting for its turn. */
type Progress =
  /** The messages behind it wait for its response. */
  | 'sending'
  /** Its file takes so long that they no longer wait. */
  | 'uploading'
  /** It is tried again in the next round. The messages behind it go first. */
  | 'failed'
const progress = perUserMemory(() => new Map<string, Progress>())
const progressOf = ({ clientId }: Pick<OutboxEntry, 'clientId'>) => progress().get(clientId)
export const isInFlight = (entry: Pick<OutboxEntry, 'clientId'>) => progressOf(entry) === 'sending' || progressOf(entry) === 'uploading'

interface Queue {
  /** Failed rounds in a row. Each round tries every message at most once. */
  failedRounds: number
  timer?: ReturnType<typeof setTimeout>
}
const queues = perUserMemory(() => new Map<number, Queue>())
function queueOf(threadId: number): Queue {
  const queue = queues().get(threadId) ?? { failedRounds: 0 }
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

const hasFile = ({ extra }: OutboxEntry) => !!(extra.voice ?? extra.photo)

function nextOf(threadId: number): OutboxEntry | undefined {
  const pending = entriesOf(threadId).filter(({ refused }) => !refused)
  /** Files are sent one at a time. A reply waits until the quoted message has an id, unless that may never get one. */
  const mustWait = (entry: OutboxEntry) =>
    pending.some((other) =>
      other.clientId === entry.extra.replyTo?.id ? !countPostponements(other.tries) : isInFlight(other) && hasFile(other) && hasFile(entry),
    )
  return pending.find((entry) => !progressOf(entry) && !mustWait(entry))
}

const isSending = (threadId: number) => entriesOf(threadId).some(isInFlight)
const setSending = (threadId: number, sends: boolean) =>
  useOutbox.setState((state) => {
    const others = state.sending.filter((id) => id !== threadId)
    return sends === others.length < state.sending.length ? state : { sending: sends ? [...others, threadId] : others }
  })

/**
 * Recordings from the last run may be older than new messages, so sending waits for them. The timeout is for a database that never
 * responds.
 */
export const unsentMessagesRestored = perUserMemory(() => Promise.race([restoreUnsentMessages(), pause(3 * SECOND)]))

/** Sends the next message, unless the response to the previous one is still pending. */
async function sendNext(threadId: number): Promise<void> {
  const queue = queueOf(threadId)
  clearTimeout(queue.timer)
  // Another phone has ended the session. Waiting messages are sent after the next sign-in.
  if (!currentAccountId()) return setSending(threadId, false)
  setSending(threadId, isSending(threadId) || nextOf(threadId) !== undefined)
  await unsentMessagesRestored()
  const states = entriesOf(threadId).map(progressOf)
  if (states.includes('sending')) return
  const next = nextOf(threadId)
  if (!next) return states.includes('failed') ? endRound(threadId) : undefined

  const sendOthersMeanwhile = () => {
    progress().set(next.clientId, 'uploading')
    void sendNext(threadId)
  }
  progress().set(next.clientId, 'sending')
  const timer = hasFile(next) ? setTimeout(sendOthersMeanwhile, FILE_TIMEOUT.ms) : undefined
  const result = await postOutboxEntry(next).then(
    (message) => ({ message }),
    (error: unknown) => ({ error }),
  )
  clearTimeout(timer)
  progress().delete(next.clientId)
  if ('message' in result) noteStored(next, result.message)
  else if (!noteError(next, result.error)) return handleFailure(next)
  return resumeQueue(threadId)
}

/** After a message got no clear response, either the round ends or the others go first. */
function handleFailure({ clientId, threadId }: OutboxEntry): void {
  const entry = entryOf(clientId)
  // Its echo arrived first, or the user withdrew it. The next message is already being sent.
  if (!entry) return
  // Only a message whose tries are used up lets the others go first, or a file, which may fail where other messages get through.
  if (countPostponements(entry.tries) || hasFile(entry)) {
    progress().set(clientId, 'failed')
    // The next message gets its own rounds.
    if (entry.tries === MAX_ATTEMPTS && nextOf(threadId)) queueOf(threadId).failedRounds = 0
    void sendNext(threadId)
  } else endRound(threadId)
}

/** Something has got through, or is new, so the queue gets its full number of rounds again. */
export function resumeQueue(threadId: number): Promise<void> {
  queueOf(threadId).failedRounds = 0
  return sendNext(threadId)
}

function endRound(threadId: number): void {
  const queue = queueOf(threadId)
  clearTimeout(queue.timer)
  const wait = RETRY_AFTER_MS[queue.failedRounds++]
  if (wait !== undefined && hasNetwork()) queue.timer = setTimeout(startRound, wait, threadId)
  setSending(threadId, isSending(threadId))
}

function startRound(threadId: number): void {
  for (const entry of entriesOf(threadId)) if (progressOf(entry) === 'failed') progress().delete(entry.clientId)
  void sendNext(threadId)
}

/** Tries all messages of a conversation now, with the full number of rounds. */
export function restartQueue(threadId: number): void {
  queueOf(threadId).failedRounds = 0
  startRound(threadId)
}

function noteStored({ clientId, threadId }: OutboxEntry, stored: ApiMessage): void {
  const message = toChatMessage({ ...stored, sender_id: chatUserId(), client_id: clientId }, chatUserId(), null)
  showUnlessWithdrawn(threadId, message)
}

function showUnlessWithdrawn(threadId: number, message: ChatMessage): void {
  if (!deleteIfWithdrawn(threadId, message)) {
    showStored(threadId, message)
    return
  }
  // If the user deleted the conversation while the message was on its way, the message has brought it back on the server.
  const { last } = threadById(threadId) ?? { last: message }
  if (deletedUpTo(threadId) !== undefined && last?.id === message.id) queueThreadChange({ id: threadId, what: 'deleted', on: true })
}

/** Returns whether the server has refused the message. */
function noteError({ clientId, threadId }: OutboxEntry, error: unknown): boolean {
  const refused = refusalOf(error)
  if (refused) noteRefusal(clientId, refused, error)
  else if (wasWithdrawn(clientId)) void findLost.runAgain(threadId)
  else noteFailure(clientId, error)
  return refused !== null
}

const changeEntry = (clientId: string, fields: Partial<OutboxEntry>) => changeEntries((one) => one.clientId === clientId, fields)

function noteFailure(clientId: string, error: unknown): void {
  const entry = entryOf(clientId)
  if (!entry) return
  const tries = countAttempt(entry.tries, error)
  const isCounted = tries > (entry.tries ?? 0)
  const isUnsure = entry.isUnsure || mayHaveSucceeded(error)
  changeEntry(clientId, { shownAs: undefined, tries, isBroken: !isCounted && !hasResponse(error), isUnsure })
  if (isCounted && entry.isOvertaken && countPostponements(tries)) void markFailed(entry)
}

/** Marks a message as failed, unless it has arrived and only the responses were lost. */
async function markFailed({ clientId, threadId }: OutboxEntry): Promise<void> {
  if (await findLost.runAgain(threadId)) changeEntry(clientId, { refused: 'rejected', shownAs: undefined })
}

function noteRefusal(clientId: string, refused: Refusal, error: unknown): void {
  const entry = entryOf(clientId)
  if (!entry) return
  const { cap, resets_at } = fieldsOf(error instanceof ApiError ? error.body : null)
  const resetsAt = numberOf(resets_at)
  const wait = refused === 'media_cap' ? DAY : refused === 'chat_cap' ? HOUR : 0
  // The server knows of a game invitation without its card. Sent again later, the card would be about a game that is over.
  const isCard = !!entry.extra.game
  if (isCard) removeEntries([entry])
  else changeEntry(clientId, { refused, until: resetsAt ?? serverNow() + wait, shownAs: undefined })
  if (refused === 'chat_cap') noteCapReached(numberOf(cap), resetsAt)
  const isTold = entry.until !== undefined || isCard
  if (!isTold && (refused === 'chat_cap' || refused === 'media_cap' || refused === 'gold_required')) showActionError(refused)
}

function noteCapReached(cap: number | null, resetsAt: number | null): void {
  const { capServer } = useThreads.getState()
  useThreads.setState({
    capServer: { cap: cap ?? capServer?.cap ?? null, left: 0, resetsAt: resetsAt ?? capServer?.resetsAt ?? serverNow() + HOUR },
  })
}

/** Notes that the server has accepted a message behind this one. */
function noteOvertaken(entry: OutboxEntry): void {
  const { clientId, isBroken, isOvertaken } = entry
  // So the server can be reached, and a connection that broke for this message counts as a try.
  const tries = (entry.tries ?? 0) + Number(isBroken ?? false)
  if (!tries) return
  changeEntry(clientId, { tries, isBroken: false, isOvertaken: true })
  if (!countPostponements(tries)) return
  if (!isOvertaken) progress().delete(clientId)
  else if (isBroken) void markFailed(entry)
}

/** If the message is one of the unsent ones, it has arrived, and is shown as the server has stored it. */
export function showStored(threadId: number, message: ChatMessage): void {
  const entry = entryOf(message.clientId ?? '')
  if (!entry) return
  showNewMessage(threadId, { ...message, photo: withSize(message.photo, entry.extra.photo) })
  // Replies to it can now refer to its id.
  changeEntries(({ extra }) => extra.replyTo?.id === entry.clientId, { replyId: Number(message.id) })
  for (const other of entriesOf(threadId)) if (other.at < entry.at && !other.refused && !isInFlight(other)) noteOvertaken(other)
  removeEntries([entry])
}

const unsoughtMessagesIn = (threadId: number) => unsoughtMessages().filter((one) => one.threadId === threadId && !isInFlight(one))

/**
 * Looks among the newest messages on the server for those whose responses were lost. Withdrawn ones are deleted there. Returns false
 * without a response.
 */
export const findLost = dedupe(async (threadId: number): Promise<boolean> => {
  const sought = unsoughtMessagesIn(threadId)
  try {
    const { messages } = await fetchMessagesPage(threadId, chatUserId(), null, { limit: 100 })
    for (const message of messages) showUnlessWithdrawn(threadId, message)
    noteSought(sought)
    return true
  } catch (error) {
    // After any other failure than a missing conversation, the next call tries again.
    if (error instanceof ApiError && error.status === 404) noteSought(sought)
    return false
  }
})

/** Removes messages from the queue and sends the next ones. */
export function removeEntries(gone: readonly OutboxEntry[]): void {
  if (!gone.length) return
  const ids = gone.map(({ clientId }) => clientId)
  useOutbox.setState(({ entries }) => ({ entries: entries.filter(({ clientId }) => !ids.includes(clientId)) }))
  for (const threadId of new Set(gone.map((entry) => entry.threadId))) void resumeQueue(threadId)
}
