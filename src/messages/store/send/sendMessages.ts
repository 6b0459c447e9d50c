import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { ApiError, isRefusal, UnsentError } from '#/core/net/request/apiErrors'
import { countTries, hasFailedOften, hasResponse, MAX_TRIES } from '#/core/net/request/attempts'
import { dedupe } from '#/core/net/request/dedupe'
import { mayHaveSucceeded } from '#/core/net/request/failure'
import { unsentQueues } from '#/core/net/writing/unsentQueues'
import { waitForState } from '#/core/session/leaving'
import { currentAccountId } from '#/core/session/sessionStore'
import { perUserMemory } from '#/core/storage/persistedStore'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { DAY, HOUR, MINUTE, pause, SECOND } from '#/lib/time'
import { type ChatFile, kindInfo, kindOf } from '#/messages/kinds'
import { type ChatMessage, type Refusal, toChatMessage } from '#/messages/records'
import type { ApiMessage } from '#/messages/wire'
import { deleteIfWithdrawn } from '../change/messageChanges'
import { queueThreadChange } from '../change/threadChanges'
import { fetchMessagesPage } from '../chatApi'
import { chatUserId } from '../chatUserId'
import { deletedUpTo } from '../deletedThreads'
import { withSize } from '../receive/merge'
import { showActionError } from '../showActionError'
import { knownData, showNewMessage, threadById } from '../threads'
import {
  changeEntries,
  entriesOf,
  entryOf,
  fileIn,
  isOutdated,
  type OutboxEntry,
  readFile,
  restoreUnsentMessages,
  useOutbox,
} from './outboxStore'
import { postTextMessage } from './postMessage'
import { noteSought, unsoughtMessages, wasWithdrawn } from './withdrawn'

/*
 * Each conversation has its own queue: see `unsentQueues.ts`. Its messages keep their order, except that a photo or recording that takes long
 * or has failed lets later ones pass. It then appears below them, for both users.
 */

/** How long text waits for the photo or recording before it, and for a message that has often failed. */
export const FILE_TIMEOUT = { ms: 10 * SECOND }

export const hasFile = (entry: OutboxEntry) => !!fileIn(entry)
const unsentMessagesOf = (threadId: number) => entriesOf(threadId).filter((entry) => !entry.refused && !isOutdated(entry))

/** How long a reply waits for a file that it quotes, if uploads of the file break. */
export const REPLY_TIMEOUT = { ms: MINUTE }
const isStuck = (file: OutboxEntry, reply: OutboxEntry) => hasFile(file) && file.isUnsure && elapsedSince(reply.at) > REPLY_TIMEOUT.ms

const queues = unsentQueues<number, OutboxEntry>({
  unsent: unsentMessagesOf,
  keyOf: ({ clientId }) => clientId,
  prepare: async (threadId) => {
    // Another phone may have ended the session. Waiting messages are sent after the next sign-in.
    const canSend = currentAccountId() !== null
    setSending(threadId, canSend && unsentMessagesOf(threadId).length > 0)
    await unsentMessagesRestored()
    return canSend
  },
  mustWait: (entry) =>
    unsentMessagesOf(entry.threadId).some((other) => {
      // A reply waits until the quoted message has an id, unless that may never get one.
      if (other.clientId === entry.extra.replyTo?.id) return isOnTheWay(other) || !(hasFailedOften(other) || isStuck(other, entry))
      // Files are sent one at a time.
      return isOnTheWay(other) && hasFile(other) && hasFile(entry)
    }),
  send: sendMessage,
  onFailure: noteFailure,
  othersWait: (entry) => {
    // Its echo may arrive before the response, or the user withdraws it.
    const isGone = waitForState(useOutbox, () => !entryOf(entry.clientId))
    return hasFile(entry) || hasFailedOften(entry) ? Promise.race([isGone, pause(FILE_TIMEOUT.ms)]) : isGone
  },
  retriesEnd: true,
  onRoundEnd: (threadId) => setSending(threadId, entriesOf(threadId).some(isOnTheWay)),
})

export const isOnTheWay = ({ clientId }: Pick<OutboxEntry, 'clientId'>): boolean => queues.isOnTheWay(clientId)
/** Sends the new messages of a conversation. */
export const sendNewMessages = (threadId: number): Promise<void> => queues.sendNew(threadId)
/** Sends all messages of a conversation now, also those that have just failed. */
export const sendAllMessages = (threadId: number): Promise<void> => queues.sendAll(threadId)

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

/** The recording or picture is no longer on the phone, so a retry can't help. */
class FileGone extends Error {}

async function readAttachment(file: ChatFile): Promise<Blob> {
  try {
    return await readFile(file)
  } catch (error) {
    // A file on a server may load next time, unless its address has expired.
    const isGone = !/^https?:/.test(file.src) || [403, 404, 410].includes((error as Error).cause as number)
    throw isGone ? new FileGone() : new UnsentError('chat: the file can’t be loaded', { cause: error })
  }
}

/** Sends a message, and returns it as the server has stored it. */
async function postEntry(entry: OutboxEntry): Promise<ApiMessage> {
  const { body, extra } = entry
  const [kind, file] = [kindOf(extra), fileIn(entry)]
  const { post } = kindInfo(kind)
  return kind && post ? post(entry, extra[kind], body, file && (await readAttachment(file))) : postTextMessage(entry, body)
}

/** Pause before an upload that has broken off is repeated. */
const UPLOAD_PAUSE_MS = SECOND

/** If the upload of a file breaks off for the first time, repeats it before the next messages can overtake it. */
async function repeatBrokenUpload(entry: OutboxEntry, error: unknown): Promise<ApiMessage> {
  const isBroken = hasFile(entry) && !entry.isUnsure && !hasResponse(error) && mayHaveSucceeded(error)
  if (isBroken) await pause(UPLOAD_PAUSE_MS)
  // The user may have withdrawn it or signed out.
  if (!isBroken || !entryOf(entry.clientId)) throw error
  return postEntry(entry)
}

const REFUSALS: readonly string[] = [
  'media_cap',
  'chat_cap',
  'gold_required',
  'voice_too_long',
  'voice_too_large',
  'message_from',
] satisfies Refusal[]

/** Why a message was refused, if that is certain. Null: there was no clear response, and it is retried. */
function refusalOf(error: unknown): Refusal | null {
  if (error instanceof FileGone) return 'rejected'
  const code = error instanceof ApiError ? error.code : null
  if (code && REFUSALS.includes(code)) return code as Refusal
  return isRefusal(error) ? 'rejected' : null
}

async function sendMessage(entry: OutboxEntry): Promise<void> {
  const { clientId, threadId } = entry
  try {
    const stored = await postEntry(entry).catch((error) => repeatBrokenUpload(entry, error))
    showUnlessWithdrawn(threadId, toChatMessage({ ...stored, sender_id: chatUserId(), client_id: clientId }, chatUserId(), null))
  } catch (error) {
    const refused = refusalOf(error)
    if (!refused) throw error
    noteRefusal(clientId, refused, error)
  }
}

const changeEntry = (clientId: string, fields: Partial<OutboxEntry>) => changeEntries((entry) => entry.clientId === clientId, fields)

/** Returns whether the messages behind it can be sent first. */
function noteFailure(entry: OutboxEntry, error: unknown): boolean {
  const { clientId, threadId } = entry
  const tries = countTries(entry, error)
  changeEntry(clientId, { tries, isUnsure: entry.isUnsure || mayHaveSucceeded(error) })
  // The server may have stored it all the same.
  if (wasWithdrawn(clientId) || hasFailedOften({ tries })) {
    const search = findLost.runAgain(threadId)
    if (entry.isOvertaken) void search.then((isSearched) => isSearched && changeEntry(clientId, { refused: 'rejected' }))
  }
  // A file may fail where text gets through. A message that is no longer there has arrived or was withdrawn.
  return hasFailedOften({ tries }) || hasFile(entry) || !entryOf(clientId)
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
  else changeEntry(clientId, { refused, until: resetsAt ?? serverNow() + wait })
  if (refused === 'chat_cap') noteCapReached(numberOf(cap), resetsAt)
  const isReported = entry.until !== undefined || isCard
  if (!isReported && (refused === 'chat_cap' || refused === 'media_cap' || refused === 'gold_required')) showActionError(refused)
}

function noteCapReached(cap: number | null, resetsAt: number | null): void {
  const { capServer } = knownData.getState()
  knownData.setState({
    capServer: { cap: cap ?? capServer?.cap ?? null, left: 0, resetsAt: resetsAt ?? capServer?.resetsAt ?? serverNow() + HOUR },
  })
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

/** If the message is one of the unsent ones, it has arrived, and is shown as the server has stored it. */
export function showStored(threadId: number, message: ChatMessage): void {
  const entry = entryOf(message.clientId ?? '')
  if (!entry) return
  showNewMessage(threadId, { ...message, photo: withSize(message.photo, entry.extra.photo) })
  // Replies to it can now refer to its id.
  changeEntries(({ extra }) => extra.replyTo?.id === entry.clientId, { replyId: Number(message.id) })
  const isOvertaken = (other: OutboxEntry) => other.threadId === threadId && other.at < entry.at
  // The server stores messages again, so one that has often failed is tried once more, before the replies to it.
  changeEntries((other) => isOvertaken(other) && hasFailedOften(other), { tries: MAX_TRIES - 1 })
  changeEntries(isOvertaken, { isOvertaken: true })
  removeEntries([entry])
}

/**
 * Looks among the newest messages on the server for those whose responses were lost. Withdrawn ones are deleted there. Returns false
 * without a response.
 */
export const findLost = dedupe(async (threadId: number): Promise<boolean> => {
  const sought = unsoughtMessages().filter((message) => message.threadId === threadId && !isOnTheWay(message))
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
  for (const threadId of new Set(gone.map((entry) => entry.threadId))) void sendNewMessages(threadId)
}
