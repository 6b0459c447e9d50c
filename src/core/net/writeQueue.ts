import { create } from 'zustand'
import { captureError } from '#/lib/crash'
import { newId } from '#/lib/newId'
import { persisted, perUserMemory } from '#/lib/persistedStore'
import { fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { namesSample } from '#/lib/sampleIds'
import { MINUTE, SECOND } from '#/lib/time'
import { isSanctionActive } from './accountStore'
import { ApiError, apiRequest, isRefusal } from './apiClient'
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
  /** For a request that could be wrong when it is sent late. Checked before each attempt; false cancels it. */
  holds?: (data: Data) => Promise<boolean>
  done?: (data: Data, reply: unknown) => void
  /** If a restriction of the account refuses it, it waits until that has ended. */
  outlivesRestriction?: true
  /** The server has refused it for good, perhaps after a restart. Neither callback runs if the user has changed their mind since. */
  refused?: (data: Data, error: ApiError) => void
  /** Timeout in ms. After it, the server may have forgotten the idempotency key and would execute the request again. */
  life?: number
  expired?: (data: Data) => void
  /** Runs after each attempt to send, with any result. */
  after?: () => unknown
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
   */
  waiting: (askedAt?: number) => { data: Data; at: number }[]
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
  /** A refusal that arrived while the code of this kind wasn't loaded. */
  refused?: { status: number; body: unknown }
}

const readEntry = (entry: Record<string, unknown>): Entry | null => {
  const { kind, about, key, method, path, at, isAsked, isHeld, sanction, refused } = entry
  if (!textOf(kind) || !textOf(key) || !textOf(path)) return null
  return {
    ...(entry as unknown as Entry),
    method: (textOf(method) ?? 'POST') as Call['method'],
    about: textOf(about),
    at: numberOf(at) ?? serverNow(),
    isAsked: isAsked === true || undefined,
    isHeld: isHeld === true || undefined,
    sanction: numberOf(sanction) ?? undefined,
    refused: refused ? { status: numberOf(fieldsOf(refused).status) ?? 400, body: fieldsOf(refused).body } : undefined,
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
const isHere = (entry: Entry) => useDeeds.getState().entries.includes(entry)
const remove = (...gone: Entry[]) => useDeeds.setState(({ entries }) => ({ entries: entries.filter((entry) => !gone.includes(entry)) }))
const replace = (entry: Entry, next: Entry) =>
  useDeeds.setState(({ entries }) => ({ entries: entries.map((other) => (other === entry ? next : other)) }))
const isSameThing = (a: Entry, b: Entry) => a.kind === b.kind && a.about !== null && a.about === b.about
/** The later write that has replaced a pending one. */
const overruledBy = (entry: Entry) => useDeeds.getState().entries.find((other) => other !== entry && isSameThing(other, entry))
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
    for (const entry of useDeeds.getState().entries) if (entry.kind === name && entry.refused) tellRefusal(entry, entry.refused)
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
      if (last && isSameCall(last, entry)) return hear(last)
      const overruled = before.filter((other) => !sending.has(other.key))
      useDeeds.setState({ entries: [...entries.filter((other) => !overruled.includes(other)), entry] })
      for (const other of overruled) answer(other, { is: 'later' })
      return hear(entry)
    },
    drop: async (data) => {
      const dropped = entriesOf(name).filter(({ about }) => about !== null && about === aboutOf(data))
      if (dropped.length) remove(...dropped)
      for (const entry of dropped) answer(entry, { is: 'later' })
      if (dropped.some(({ key }) => sending.has(key))) await rounds.get(name)
    },
    waiting: (askedAt = Number.POSITIVE_INFINITY) =>
      [...answeredSince(askedAt, name), ...entriesOf(name)].map(({ data, at }) => ({ data: data as Data, at })),
    send: () => send(name),
  }
}

function hear({ kind, key }: Entry): Promise<Told> {
  return new Promise((resolve) => {
    listeners.set(key, [...(listeners.get(key) ?? []), resolve])
    void send(kind)
  })
}

function answer({ key }: Entry, told: Told): void {
  for (const tell of listeners.get(key) ?? []) tell(told)
  listeners.delete(key)
}

function tellRefusal(entry: Entry, { status, body }: { status: number; body: unknown }): void {
  const { error, sanction_id } = fieldsOf(body)
  const { outlivesRestriction, refused } = kinds.get(entry.kind) ?? {}
  if (error === 'sanctioned' && outlivesRestriction) {
    replace(entry, { ...entry, refused: undefined, sanction: Number(sanction_id) || 0 })
    return
  }
  remove(entry)
  guard(() => refused?.(entry.data, new ApiError(status, body)))
}

/** Keys of pending requests. */
const sending = new Set<string>()
/** By key: see `countTry`. */
const tries = new Map<string, number>()
const rounds = new Map<string, Promise<void>>()
/** Kinds to be sent again after their current round. */
const wanted = new Set<string>()

function send(kind: string): Promise<void> {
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

function dropExpired(kind: string): void {
  const { life = Number.POSITIVE_INFINITY, expired } = kinds.get(kind) ?? {}
  for (const entry of entriesOf(kind)) {
    if (entry.isHeld || elapsedSince(entry.at) < life) continue
    remove(entry)
    guard(() => expired?.(entry.data))
  }
}

/** Returns false if the server can't be reached. */
async function attempt(entry: Entry): Promise<boolean> {
  const { kind, key, method = 'POST', path, json, data } = entry
  sending.add(key)
  try {
    const { holds } = kinds.get(kind) ?? {}
    if (holds && !(await holds(data))) {
      remove(entry)
      answer(entry, { is: 'done', reply: null })
      return true
    }
    // Another user may have signed in, and the request would be made in their name.
    if (!isHere(entry)) return true
    const reply = await apiRequest(path, { method, json, idempotencyKey: key })
    if (!isHere(entry)) return true
    noteAnswered(entry)
    // The server responds again, so the other writes needn't wait for a long pause.
    pause = FIRST_PAUSE_MS
    clearTimeout(timer)
    timer = undefined
    const next = overruledBy(entry)
    remove(entry)
    answer(entry, { is: 'done', reply })
    if (next && !isSameCall(next, entry)) return true
    // The user has switched back meanwhile, so the server's state is already right.
    if (next) {
      remove(next)
      answer(next, { is: 'done', reply })
    }
    guard(() => kinds.get(kind)?.done?.(data, reply))
    return true
  } catch (error) {
    if (!isHere(entry)) return true
    const isRefused = isRefusal(error)
    if (overruledBy(entry)) {
      remove(entry)
      answer(entry, { is: 'later' })
    } else if (isRefused && kinds.has(kind)) tellRefusal(entry, error)
    else if (isRefused) {
      replace(entry, { ...entry, refused: { status: error.status, body: error.body } })
    } else tries.set(key, countTry(tries.get(key), error))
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
