import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { captureError } from '#/core/crash'
import { namesSample } from '#/core/net/sampleIds'
import { whenAway } from '#/lib/foreground'
import { newId } from '#/lib/newId'
import { persisted, perUserMemory } from '#/lib/persistedStore'
import { fieldsOf } from '#/lib/readFields'
import { anything, flag, listed, maybe, number, oneOf, orNull, record, type Shape, shaped, text } from '#/lib/shapes'
import { DAY, MINUTE, SECOND } from '#/lib/time'
import { isSanctionActive } from './accountStore'
import { ApiError, apiRequest, isRefusal, UnsentError, UnusableReply } from './apiClient'
import { elapsedSince, serverNow } from './serverClock'
import { onSessionChange } from './sessionChange'
import { hasSession } from './tokens'
import { countTry, isAnswered, placesLost } from './tries'
import { whenBack } from './whenBack'

interface Call {
  /** Default: POST. */
  method?: 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  path: string
  json?: object
}

/** A type of write that must reach the server eventually. `Data` is stored with each entry, so it must be plain data. */
interface QueuedWriteOptions<Data> {
  call: (data: Data) => Call
  /** For switches: of several writes about the same thing, only the last one counts. Without it, every write counts. */
  about?: (data: Data) => string | number
  /**
   * Runs before each attempt, for a request that could be wrong when it is sent late, or that another one must precede. False cancels it, and
   * a failure postpones it.
   */
  holds?: (data: Data) => Promise<boolean>
  /** Whether the response contains what `done` reads. Otherwise it counts as lost. */
  isAnswer?: (reply: unknown) => boolean
  /** `askedAt` (`performance.now()`) is null if the request was repeated, because the server may repeat an older reply. */
  done?: (data: Data, reply: unknown, askedAt: number | null) => void
  /** If a restriction of the account refuses it, it waits until that has ended. */
  outlivesRestriction?: true
  /**
   * The server has refused it for good. Doesn't run if the user has changed their mind since. If it returns `'stays'`, the phone still shows
   * the write, which isn't sent again, and this runs once more after each start.
   */
  refused?: (data: Data, error: ApiError) => unknown
  /**
   * Runs after a day, in place of the next attempt, because the server may have forgotten the idempotency key and would execute the request
   * again. May return `'stays'`, too. Without it, the write never expires.
   */
  expired?: (data: Data) => unknown
  /** Runs after each attempt to send, with any result. */
  after?: () => unknown
  /** For something that changes with each key, such as a text: how long to wait for a later write about the same thing, in ms. */
  pause?: number
}

/** What the first attempt to send has brought. Neither: the server hasn't responded to this write, and may never get it. */
interface Told {
  reply?: unknown
  refusal?: ApiError
}

interface QueuedWrites<Data> {
  /**
   * Stores the write and sends it as soon as possible, for a guest without an account once they have one. Never fails, and needn't be
   * awaited. A write about a sample is dropped.
   */
  tell: (data: Data) => Promise<Told>
  /** Cancels waiting writes about the same thing, because the user has undone it. Resolves after pending requests have finished. */
  drop: (data: Data) => Promise<void>
  /**
   * Writes without a response, the oldest first. A list that the server sends now doesn't include them. With `askedAt`
   * (`performance.now()`), it also returns writes answered since then, because the response to a request from that time may lack them.
   * `sentAt`: the time of the last attempt, so the server may have it.
   */
  waiting: (askedAt?: number) => { data: Data; at: number; sentAt?: number }[]
  /** Refused and expired writes that the phone still shows. */
  refused: () => { data: Data; sentAt?: number; error: ApiError }[]
  /** For a component: both kinds. Those with an `error` were refused. */
  useAll: () => { data: Data; error?: ApiError }[]
  /** Sends waiting writes now. Resolves after one round, even without a response. */
  send: () => Promise<void>
}

const readEntry = record({
  kind: text,
  about: orNull(text),
  /** The idempotency key, the same for every attempt. */
  key: text,
  data: anything,
  at: number,
  method: maybe(oneOf(['POST', 'PUT', 'PATCH', 'DELETE'])),
  path: text,
  json: anything as Shape<object | undefined>,
  /** The write must not be sent before its code is loaded, which checks `holds`. */
  isAsked: maybe(flag),
  /** The restriction that it waits for. */
  sanction: maybe(number),
  /** The time of the last attempt, which may have reached the server. */
  sentAt: maybe(number),
  /**
   * An attempt has timed out, so the server may still execute it, and undo a later write. So it is repeated with its key until there is a
   * response. After any other failure, a later write replaces it, and nobody is notified of a like that was taken back.
   */
  isLate: maybe(flag),
  /** The refusal of a write that stays, or whose code wasn't loaded when the response arrived. */
  refused: maybe(record({ status: number, body: anything })),
})
type Stored = ReturnType<typeof readEntry>
type Entry = Partial<Stored> & Pick<Stored, 'kind' | 'about' | 'key' | 'data' | 'at' | 'path'>

/** In the order of the taps. Persisted, and removed with its account. */
const useDeeds = create<{ entries: Entry[] }>()(
  persisted((): { entries: Entry[] } => ({ entries: [] }), {
    name: 'kv.deeds',
    whose: 'firstAccount',
    read: shaped({ entries: listed(readEntry) }),
  }),
)
const entriesOf = (kind: string) => useDeeds.getState().entries.filter((entry) => entry.kind === kind && !entry.refused)
/** Recently answered writes, with the time of the response. */
const answered = perUserMemory(() => new Map<Entry, number>())
/** No response takes longer than this. */
const LATELY_MS = MINUTE
function noteAnswered(entry: Entry): void {
  const now = performance.now()
  for (const [other, at] of answered()) if (now - at > LATELY_MS) answered().delete(other)
  answered().set(entry, now)
}
const answeredSince = (askedAt: number, kind: string) =>
  [...answered()].flatMap(([entry, at]) => (entry.kind === kind && at >= askedAt ? entry : []))
const isHere = ({ key }: Entry) => useDeeds.getState().entries.some((entry) => entry.key === key)
const change = ({ key }: Entry, fields: Partial<Entry>) =>
  useDeeds.setState(({ entries }) => ({ entries: entries.map((entry) => (entry.key === key ? { ...entry, ...fields } : entry)) }))
const isSameThing = (a: Entry, b: Entry) => a.kind === b.kind && a.about !== null && a.about === b.about
/** Writes about the same thing, before and after this one. */
function others(entry: Entry): { earlier: Entry[]; later: Entry | undefined } {
  const all = useDeeds.getState().entries.filter((other) => isSameThing(other, entry))
  const place = all.findIndex(({ key }) => key === entry.key)
  return { earlier: all.slice(0, place), later: all[place + 1] }
}
const callOf = ({ method = 'POST', path, json }: Entry) => JSON.stringify([method, path, json])
const isSameCall = (a: Entry, b: Entry) => callOf(a) === callOf(b)

const kinds = new Map<string, QueuedWriteOptions<unknown>>()
/** Callers that wait for the first attempt, by key. */
const listeners = new Map<string, ((told: Told) => void)[]>()

function answer({ key }: Entry, told: Told = {}): void {
  for (const tell of listeners.get(key) ?? []) tell(told)
  listeners.delete(key)
}

/** Removes writes from the queue. */
function close(gone: readonly Entry[], told?: Told): void {
  if (gone.length) useDeeds.setState(({ entries }) => ({ entries: entries.filter(({ key }) => !gone.some((one) => one.key === key)) }))
  for (const entry of gone) answer(entry, told)
}

function guard<T>(run: () => T): T | undefined {
  try {
    return run()
  } catch (error) {
    captureError(error)
    return undefined
  }
}

/** Registers a kind of write. The name identifies stored entries. */
export function queuedWrite<Data>(name: string, kind: QueuedWriteOptions<Data>): QueuedWrites<Data> {
  kinds.set(name, kind as QueuedWriteOptions<unknown>)
  const aboutOf = (data: Data) => {
    const thing = kind.about?.(data)
    return thing === undefined ? null : String(thing)
  }
  // The callbacks may use a store that is declared later in the same file.
  queueMicrotask(() => {
    for (const entry of useDeeds.getState().entries) if (entry.kind === name && entry.refused) refuse(entry, entry.refused)
    if (hasSession() && entriesOf(name).some(({ isAsked }) => isAsked)) void send(name)
  })
  return {
    tell: async (data) => {
      const entry: Entry = {
        kind: name,
        about: aboutOf(data),
        key: newId(),
        data,
        at: serverNow(),
        isAsked: kind.holds && true,
        ...kind.call(data),
      }
      // Actions on samples stay on this phone. All other writes wait for an account if there is none.
      if (namesSample(entry.path, [entry.json, data])) return {}
      const before = useDeeds.getState().entries.filter((other) => isSameThing(other, entry))
      const last = before.at(-1)
      // The same write again. If it has expired, the server may have executed it, so it keeps its key.
      if (last && isSameCall(last, entry) && (!last.refused || last.refused.status === EXPIRED)) {
        change(last, { refused: undefined, at: entry.at })
        return hear(last)
      }
      close(before.filter((other) => !sending.has(other.key) && (!other.isLate || other.refused)))
      useDeeds.setState(({ entries }) => ({ entries: [...entries, entry] }))
      return hear(entry)
    },
    drop: async (data) => {
      const thing = aboutOf(data)
      const dropped = useDeeds.getState().entries.filter(({ kind, about }) => kind === name && about !== null && about === thing)
      close(dropped)
      if (dropped.some(({ key }) => sending.has(key))) await rounds.get(name)
    },
    waiting: (askedAt = Number.POSITIVE_INFINITY) =>
      [...answeredSince(askedAt, name), ...entriesOf(name).filter((entry) => !others(entry).later)].map(({ data, at, sentAt }) => ({
        data: data as Data,
        at,
        sentAt,
      })),
    refused: () =>
      useDeeds
        .getState()
        .entries.flatMap(({ kind, refused, data, sentAt }) =>
          kind === name && refused ? { data: data as Data, sentAt, error: errorOf(refused) } : [],
        ),
    useAll: () => {
      const entries = useDeeds(useShallow((deeds) => deeds.entries.filter(({ kind }) => kind === name)))
      return entries.map(({ data, refused }) => ({ data: data as Data, error: refused && errorOf(refused) }))
    },
    send: () => send(name),
  }
}

function hear({ kind, key }: Entry): Promise<Told> {
  return new Promise((resolve) => {
    listeners.set(key, [...(listeners.get(key) ?? []), resolve])
    const { pause } = kinds.get(kind) ?? {}
    clearTimeout(paused.get(kind))
    if (pause) paused.set(kind, setTimeout(send, pause, kind))
    else void send(kind)
  })
}
/** Kinds whose next write may still be replaced. */
const paused = new Map<string, ReturnType<typeof setTimeout>>()
// Somebody who hides something and leaves the app at once should be hidden already.
whenAway(() => {
  for (const kind of paused.keys()) void send(kind)
})

/** The status of a write that has expired. No server refuses with it. */
const EXPIRED = 408
type Refusal = Pick<ApiError, 'status' | 'body'>
const errorOf = ({ status, body }: Refusal) => new ApiError(status, body)

/** Ends a write without success. The phone may still show it. */
function refuse(entry: Entry, { status, body }: Refusal): void {
  const kind = kinds.get(entry.kind)
  const { error, sanction_id } = fieldsOf(body)
  if (error === 'sanctioned' && kind?.outlivesRestriction) {
    change(entry, { refused: undefined, sanction: Number(sanction_id) || 0 })
    return
  }
  change(entry, { refused: { status, body } })
  const tell = status === EXPIRED ? kind?.expired : kind?.refused
  if (kind && guard(() => tell?.(entry.data, errorOf({ status, body }))) !== 'stays') close([entry])
}

/** Keys of pending requests. */
const sending = new Set<string>()
/** By key: see `countTry`. */
const tries = new Map<string, number>()
const rounds = new Map<string, Promise<void>>()
/** Kinds to be sent, perhaps again after their current round. */
const wanted = new Set<string>()

function send(kind: string): Promise<void> {
  clearTimeout(paused.get(kind))
  paused.delete(kind)
  wanted.add(kind)
  const round = rounds.get(kind) ?? runRound(kind)
  rounds.set(kind, round)
  return round
}

const isRestricted = ({ sanction }: Entry) => sanction !== undefined && isSanctionActive(sanction)

const rankOf = ({ key }: Entry) => placesLost(tries.get(key))

async function runRound(kind: string): Promise<void> {
  do {
    wanted.delete(kind)
    const isExpired = ({ at }: Entry) => hasSession() && kinds.get(kind)?.expired && elapsedSince(at) >= DAY
    for (const entry of entriesOf(kind).filter(isExpired)) refuse(entry, { status: EXPIRED, body: null })
    await sendEach(kind)
    // The network may have returned while a request was still waiting on the old connection.
  } while (wanted.has(kind) && hasSession() && entriesOf(kind).length)
  for (const entry of entriesOf(kind)) answer(entry)
  rounds.delete(kind)
  planNext()
  await Promise.resolve(guard(() => kinds.get(kind)?.after?.())).catch(captureError)
}

async function sendEach(kind: string): Promise<void> {
  const tried = new Set<string>()
  while (hasSession()) {
    const next = entriesOf(kind)
      .filter((entry) => !tried.has(entry.key) && (!entry.isAsked || kinds.has(kind)) && !isRestricted(entry))
      .sort((a, b) => rankOf(a) - rankOf(b))[0]
    if (!next || !(await attempt(next))) break
    tried.add(next.key)
  }
}

/** Returns false if the server can't be reached. */
async function attempt(entry: Entry): Promise<boolean> {
  const { kind, key, data, sentAt, isLate } = entry
  sending.add(key)
  try {
    const { holds, call, isAnswer } = kinds.get(kind) ?? {}
    const isCancelled = holds && !(await holds(data))
    // Another user may have signed in, and the request would be made in their name.
    if (!isHere(entry)) return true
    // Or the user has changed their mind.
    if (isCancelled || (!isLate && others(entry).later)) {
      close([entry])
      return true
    }
    change(entry, { sentAt: serverNow() })
    const askedAt = performance.now()
    // Data that the request needs, such as the server's list of cities, may have arrived meanwhile.
    const { method = 'POST', path, json } = (holds && call?.(data)) ?? entry
    const reply = await apiRequest(path, { method, json, idempotencyKey: key })
    if (!isHere(entry)) return true
    if (isAnswer && !isAnswer(reply)) throw new UnusableReply(`api: no answer in the reply at ${path}`)
    noteAnswered(entry)
    // The server responds again, so the other writes needn't wait for a long pause.
    pause = FIRST_PAUSE_MS
    clearTimeout(timer)
    timer = undefined
    const { earlier, later } = others(entry)
    // If the user has switched back meanwhile, the server's state is already right.
    const isBack = later && isSameCall(later, entry)
    close(earlier)
    close(isBack ? [entry, later] : [entry], { reply })
    if (isBack || !later) guard(() => kinds.get(kind)?.done?.(data, reply, sentAt ? null : askedAt))
    return true
  } catch (error) {
    if (!isHere(entry)) return true
    if (error instanceof UnsentError) change(entry, { sentAt })
    const isRefused = isRefusal(error)
    const isTimeout = error instanceof DOMException && error.name === 'TimeoutError'
    if (isTimeout) change(entry, { isLate: true })
    if (others(entry).later && (isRefused || !(isLate || isTimeout))) close([entry])
    else if (isRefused) {
      answer(entry, { refusal: error })
      refuse(entry, error)
    } else tries.set(key, countTry(tries.get(key), error))
    return isAnswered(error)
  } finally {
    sending.delete(key)
  }
}

const FIRST_PAUSE_MS = SECOND
const LONGEST_PAUSE_MS = MINUTE
let pause = FIRST_PAUSE_MS
let timer: ReturnType<typeof setTimeout> | undefined

/** Several kinds of writes fail at the same time, and share the next attempt. */
function planNext(): void {
  if (timer !== undefined || !hasSession() || !useDeeds.getState().entries.some(({ refused }) => !refused)) return
  timer = setTimeout(() => {
    timer = undefined
    void sendQueuedWrites()
  }, pause)
  pause = Math.min(LONGEST_PAUSE_MS, pause * 2)
}

/** The kind of each unanswered write. */
export const queuedKinds = (): string[] => useDeeds.getState().entries.flatMap(({ kind, refused }) => (refused ? [] : kind))

/** Sends all waiting writes, including those whose code isn't loaded. */
export async function sendQueuedWrites(): Promise<void> {
  const waiting = new Set(useDeeds.getState().entries.map(({ kind }) => kind))
  await Promise.all([...waiting].map(send))
}

/** What was done without an account waits for one, however long that takes, and expires only afterwards. */
function beginSession(): void {
  if (hasSession())
    useDeeds.setState(({ entries }) => ({ entries: entries.map((entry) => (entry.sentAt ? entry : { ...entry, at: serverNow() })) }))
  void sendQueuedWrites()
}
// Until the session change is complete, waiting writes may belong to the previous account.
onSessionChange(() => queueMicrotask(beginSession))
whenBack(sendQueuedWrites)
