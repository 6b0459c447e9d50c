import { create } from 'zustand'
import { captureError } from '#/lib/crash'
import { whenAway } from '#/lib/foreground'
import { newId } from '#/lib/newId'
import { persisted, perUserMemory } from '#/lib/persistedStore'
import { fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { namesSample } from '#/lib/sampleIds'
import { MINUTE, SECOND } from '#/lib/time'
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
   * The server has refused it for good, perhaps after a restart. Neither callback runs if the user has changed their mind since. If it returns
   * `'stays'`, the phone still shows the write, which isn't sent again.
   */
  refused?: (data: Data, error: ApiError) => unknown
  /** An attempt has failed, and there will be another one. */
  lost?: (data: Data, error: unknown) => void
  /** Timeout in ms. After it, the server may have forgotten the idempotency key and would execute the request again. */
  life?: number
  /** May return `'stays'`, too. */
  expired?: (data: Data) => unknown
  /** Runs after each attempt to send, with any result. */
  after?: () => unknown
  /** For something that changes with each key, such as a text: how long to wait for a later write about the same thing, in ms. */
  pause?: number
}

/**
 * The result of the first attempt. `later`: there was no response; the write is retried until there is one, or replaced by a later write.
 */
export type Told = { is: 'done'; reply: unknown } | { is: 'refused'; error: ApiError } | { is: 'later' }

interface QueuedWrites<Data> {
  /**
   * Stores the write and sends it as soon as possible, for a guest without an account once they have one. Never fails, and needn't be
   * awaited. A write about a sample is dropped.
   */
  tell: (data: Data, before?: { key?: string; at?: number }) => Promise<Told>
  /** Cancels waiting writes about the same thing, because the user has undone it. Resolves after pending requests have finished. */
  drop: (data: Data) => Promise<void>
  /**
   * Writes without a response, the oldest first. A list that the server sends now doesn't include them. With `askedAt`
   * (`performance.now()`), it also returns writes answered since then, because the response to a request from that time may lack them.
   * `sentAt`: the time of the last attempt, so the server may have it.
   */
  waiting: (askedAt?: number) => { data: Data; at: number; sentAt?: number }[]
  /** For a component: whether a write without a response is about one of these things. Default: about anything. */
  useIsWaiting: (...about: string[]) => boolean
  /** Refused and expired writes that the phone still shows. */
  refused: () => { data: Data; sentAt?: number; error: ApiError }[]
  /** Sends waiting writes now. Resolves after one round, even without a response. */
  send: () => Promise<void>
}

interface Entry extends Call {
  kind: string
  about: string | null
  /** The idempotency key, the same for every attempt. */
  key: string
  data: unknown
  at: number
  /** The write must not be sent before its code is loaded, which checks `holds`. */
  isAsked?: true
  /** Made without a session, so no attempt to send it can have reached the server. Its lifetime begins with the session. */
  isHeld?: true
  /** The restriction that it waits for. */
  sanction?: number
  /** The time of the last attempt, which may have reached the server. */
  sentAt?: number
  /**
   * An attempt has timed out, so the server may still execute it, and undo a later write. So it is repeated with its key until there is a
   * response. After any other failure, a later write replaces it, and nobody hears of a like that was taken back.
   */
  isLate?: boolean
  /** A refusal that arrived while the code of this kind wasn't loaded, or whose write stays. */
  refused?: { status: number; body: unknown; stays?: boolean }
}

const readEntry = (entry: Record<string, unknown>): Entry | null => {
  const { kind, about, key, method, path, at, isAsked, isHeld, sentAt, isLate, sanction, refused } = entry
  if (!textOf(kind) || !textOf(key) || !textOf(path)) return null
  return {
    ...(entry as unknown as Entry),
    method: (textOf(method) ?? 'POST') as Call['method'],
    about: textOf(about),
    at: numberOf(at) ?? serverNow(),
    isAsked: isAsked === true || undefined,
    isHeld: isHeld === true || undefined,
    sentAt: numberOf(sentAt) ?? undefined,
    isLate: isLate === true || undefined,
    sanction: numberOf(sanction) ?? undefined,
    refused: refused
      ? { ...fieldsOf(refused), status: numberOf(fieldsOf(refused).status) ?? 400, body: fieldsOf(refused).body }
      : undefined,
  }
}

/** In the order of the taps. Persisted, and removed with its account. */
const useDeeds = create<{ entries: Entry[] }>()(
  persisted((): { entries: Entry[] } => ({ entries: [] }), {
    name: 'kv.deeds',
    whose: 'firstAccount',
    read: ({ entries }) => ({ entries: optionalList(entries, readEntry) }),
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
const remove = (...gone: Entry[]) =>
  useDeeds.setState(({ entries }) => ({ entries: entries.filter(({ key }) => !gone.some((entry) => entry.key === key)) }))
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

function guard(run: () => unknown): void {
  try {
    run()
  } catch (error) {
    captureError(error)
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
    for (const entry of useDeeds.getState().entries)
      if (entry.kind === name && entry.refused && !entry.refused.stays) tellRefusal(entry, entry.refused)
    if (hasSession() && entriesOf(name).some(({ isAsked }) => isAsked)) void send(name)
  })
  return {
    tell: (data, { key = newId(), at = serverNow() } = {}) => {
      const entry: Entry = {
        kind: name,
        about: aboutOf(data),
        key,
        data,
        at,
        isAsked: kind.holds && true,
        isHeld: !hasSession() || undefined,
        ...kind.call(data),
      }
      // What the user does with samples stays on this phone. Everything else waits for an account if there is none.
      if (namesSample(entry.path, [entry.json, data])) return Promise.resolve({ is: 'later' })
      const { entries } = useDeeds.getState()
      const before = entries.filter((other) => isSameThing(other, entry))
      const last = before.at(-1)
      // The same write again.
      if (last && !last.refused && isSameCall(last, entry)) return hear(last)
      const overruled = before.filter((other) => !sending.has(other.key) && (!other.isLate || other.refused))
      useDeeds.setState({ entries: [...entries.filter((other) => !overruled.includes(other)), entry] })
      for (const other of overruled) answer(other, { is: 'later' })
      return hear(entry)
    },
    drop: async (data) => {
      const thing = aboutOf(data)
      const dropped = useDeeds.getState().entries.filter(({ kind, about }) => kind === name && about !== null && about === thing)
      if (dropped.length) remove(...dropped)
      for (const entry of dropped) answer(entry, { is: 'later' })
      if (dropped.some(({ key }) => sending.has(key))) await rounds.get(name)
    },
    waiting: (askedAt = Number.POSITIVE_INFINITY) =>
      [...answeredSince(askedAt, name), ...entriesOf(name).filter((entry) => !others(entry).later)].map(({ data, at, sentAt }) => ({
        data: data as Data,
        at,
        sentAt,
      })),
    useIsWaiting: (...things) =>
      useDeeds(({ entries }) =>
        entries.some(({ kind, about, refused }) => kind === name && !refused && (!things.length || things.includes(about ?? ''))),
      ),
    refused: () =>
      useDeeds
        .getState()
        .entries.flatMap(({ kind, refused, data, sentAt }) =>
          kind === name && refused?.stays ? { data: data as Data, sentAt, error: new ApiError(refused.status, refused.body) } : [],
        ),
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

function answer({ key }: Entry, told: Told): void {
  for (const tell of listeners.get(key) ?? []) tell(told)
  listeners.delete(key)
}

function tellRefusal(entry: Entry, { status, body }: { status: number; body: unknown }): void {
  const { error, sanction_id } = fieldsOf(body)
  const { outlivesRestriction, refused } = kinds.get(entry.kind) ?? {}
  if (error === 'sanctioned' && outlivesRestriction) {
    change(entry, { refused: undefined, sanction: Number(sanction_id) || 0 })
    return
  }
  end(entry, { status, body }, () => refused?.(entry.data, new ApiError(status, body)))
}

/** Ends a write without success. The phone may still show it. */
function end(entry: Entry, refused: { status: number; body: unknown }, tell: () => unknown): void {
  change(entry, { refused: { ...refused, stays: true } })
  let stays = false
  guard(() => {
    stays = tell() === 'stays'
  })
  if (!stays) remove(entry)
}

/** Keys of pending requests. */
const sending = new Set<string>()
/** By key: see `countTry`. */
const tries = new Map<string, number>()
const rounds = new Map<string, Promise<void>>()
/** Kinds to be sent again after their current round. */
const wanted = new Set<string>()

function send(kind: string): Promise<void> {
  clearTimeout(paused.get(kind))
  paused.delete(kind)
  wanted.add(kind)
  let round = rounds.get(kind)
  if (!round) {
    round = runRound(kind).finally(() => {
      rounds.delete(kind)
      if (wanted.has(kind) && entriesOf(kind).length && hasSession()) void send(kind)
      else planNext()
    })
    rounds.set(kind, round)
  }
  return round
}

const isRestricted = ({ sanction }: Entry) => sanction !== undefined && isSanctionActive(sanction)

const rankOf = ({ key }: Entry) => placesLost(tries.get(key))

async function runRound(kind: string): Promise<void> {
  do {
    wanted.delete(kind)
    if (hasSession()) releaseHeld(kind)
    dropExpired(kind)
    await sendEach(kind)
    // The network may have returned while a request was still waiting on the old connection.
  } while (wanted.has(kind) && hasSession() && entriesOf(kind).length)
  for (const entry of entriesOf(kind)) answer(entry, { is: 'later' })
  const { after } = kinds.get(kind) ?? {}
  if (after) await Promise.resolve(after()).catch(captureError)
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

function releaseHeld(kind: string): void {
  if (!entriesOf(kind).some(({ isHeld }) => isHeld)) return
  const release = (entry: Entry) => (entry.kind === kind && entry.isHeld ? { ...entry, isHeld: undefined, at: serverNow() } : entry)
  useDeeds.setState(({ entries }) => ({ entries: entries.map(release) }))
}

const TIMED_OUT = 408
function dropExpired(kind: string): void {
  const { life = Number.POSITIVE_INFINITY, expired } = kinds.get(kind) ?? {}
  for (const entry of entriesOf(kind)) {
    if (entry.isHeld || elapsedSince(entry.at) < life) continue
    end(entry, { status: TIMED_OUT, body: null }, () => expired?.(entry.data))
  }
}

/** Returns false if the server can't be reached. */
async function attempt(entry: Entry): Promise<boolean> {
  const { kind, key, data, sentAt, isLate } = entry
  sending.add(key)
  try {
    const { holds, call, isAnswer } = kinds.get(kind) ?? {}
    if (holds && !(await holds(data))) {
      remove(entry)
      answer(entry, { is: 'done', reply: null })
      return true
    }
    // Another user may have signed in, and the request would be made in their name.
    if (!isHere(entry)) return true
    // The user has changed their mind.
    if (!isLate && others(entry).later) {
      remove(entry)
      answer(entry, { is: 'later' })
      return true
    }
    change(entry, { sentAt: serverNow() })
    const askedAt = performance.now()
    // What it depends on, such as the server's list of cities, may have come meanwhile.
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
    remove(entry, ...earlier)
    answer(entry, { is: 'done', reply })
    if (later && !isSameCall(later, entry)) return true
    // The user has switched back meanwhile, so the server's state is already right.
    if (later) {
      remove(later)
      answer(later, { is: 'done', reply })
    }
    guard(() => kinds.get(kind)?.done?.(data, reply, sentAt ? null : askedAt))
    return true
  } catch (error) {
    if (!isHere(entry)) return true
    if (error instanceof UnsentError) change(entry, { sentAt })
    const isRefused = isRefusal(error)
    const isTimeout = error instanceof DOMException && error.name === 'TimeoutError'
    if (isTimeout) change(entry, { isLate: true })
    if (others(entry).later && (isRefused || !(isLate || isTimeout))) {
      remove(entry)
      answer(entry, { is: 'later' })
    } else if (isRefused && kinds.has(kind)) tellRefusal(entry, error)
    else if (isRefused) change(entry, { refused: { status: error.status, body: error.body } })
    else {
      tries.set(key, countTry(tries.get(key), error))
      guard(() => kinds.get(kind)?.lost?.(data, error))
    }
    if (isRefused) answer(entry, { is: 'refused', error })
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

// Until the session change is complete, waiting writes may belong to the previous account.
onSessionChange(() => queueMicrotask(sendQueuedWrites))
whenBack(sendQueuedWrites)
