import { create } from 'zustand'
import { persisted, perUserMemory } from '#/core/storage/persistedStore'
import { readText, removeText, writeText } from '#/core/storage/storedText'
import { array, fields, nullable, number, object, oneOf, optional, type Schema, string, unknown } from '#/lib/schema'
import { MINUTE } from '#/lib/time'
import { ApiError } from '../request/apiErrors'

const parseWrite = object({
  kind: string,
  /** Of several writes with the same one, only the last one counts. */
  dedupeKey: nullable(string),
  /** The idempotency key, the same for every attempt. */
  key: string,
  data: unknown,
  at: number,
  method: optional(oneOf(['POST', 'PUT', 'PATCH', 'DELETE'])),
  path: string,
  json: unknown as Schema<object | undefined>,
  /** See the comment in `writeQueue.ts`. Absent: `waiting`. */
  status: optional(oneOf(['late', 'restricted', 'refused', 'expired'])),
  /** The time of the last attempt, if the server may have received it. */
  sentAt: optional(number),
  /** See `countTries`. */
  tries: optional(number),
  /** The error that led to this status. */
  refusal: optional(object({ status: number, body: unknown })),
})
type Parsed = ReturnType<typeof parseWrite>
export type StoredWrite = Partial<Parsed> & Pick<Parsed, 'kind' | 'dedupeKey' | 'key' | 'data' | 'at' | 'path'>

// Earlier versions of the app stored the writes under this name, and `dedupeKey` as `about`.
const earlier = readText('kv.deeds')
if (earlier && !readText('kv.writes')) writeText('kv.writes', earlier.replaceAll('"about":', '"dedupeKey":'))
removeText('kv.deeds')

/** All writes that the server hasn't accepted, in the order of the taps. Persisted, and removed with their account. */
export const useStoredWrites = create<{ entries: StoredWrite[] }>()(
  persisted((): { entries: StoredWrite[] } => ({ entries: [] }), {
    name: 'kv.writes',
    scope: 'firstAccount',
    read: fields({ entries: array(parseWrite) }),
  }),
)
/** The writes during `writeForEach`, which stores them at its end. */
let unstored: StoredWrite[] | null = null
const storedWrites = () => unstored ?? useStoredWrites.getState().entries
function setWrites(entries: StoredWrite[]): void {
  if (unstored) unstored = entries
  else useStoredWrites.setState({ entries })
}

/** Enqueues a write for each of these, and stores them together. Storing a hundred one by one would freeze the app for a moment. */
export function writeForEach<Thing>(things: readonly Thing[], enqueue: (thing: Thing) => unknown): void {
  unstored = storedWrites()
  try {
    things.forEach(enqueue)
  } finally {
    const entries = storedWrites()
    unstored = null
    setWrites(entries)
  }
}

/** The server has refused it for good, or it has expired. */
export const isEnded = ({ status }: StoredWrite): boolean => status === 'refused' || status === 'expired'
/** The error of a write that was refused or has expired. */
export const errorOf = (write: StoredWrite): ApiError | undefined =>
  isEnded(write) && write.refusal ? new ApiError(write.refusal.status, write.refusal.body) : undefined
export const endedWrites = (kind: string): StoredWrite[] => storedWrites().filter((write) => write.kind === kind && isEnded(write))
/** The writes that will be sent, of one kind or of all. */
export const waitingWrites = (kind?: string): StoredWrite[] =>
  storedWrites().filter((write) => (!kind || write.kind === kind) && !isEnded(write))

export const isStored = ({ key }: StoredWrite): boolean => storedWrites().some((write) => write.key === key)
export const addWrite = (write: StoredWrite): void => setWrites([...storedWrites(), write])
export const changeWrite = ({ key }: StoredWrite, change: Partial<StoredWrite>): void =>
  setWrites(storedWrites().map((write) => (write.key === key ? { ...write, ...change } : write)))
export function removeWrites(gone: readonly StoredWrite[]): void {
  const keys = gone.map(({ key }) => key)
  if (keys.length) setWrites(storedWrites().filter(({ key }) => !keys.includes(key)))
}

/** All stored writes about the same thing, including this one. */
export const writesLike = ({ kind, dedupeKey, key }: Pick<StoredWrite, 'kind' | 'dedupeKey'> & { key?: string }): StoredWrite[] =>
  storedWrites().filter((write) => write.key === key || (write.kind === kind && dedupeKey !== null && write.dedupeKey === dedupeKey))
const callOf = ({ method = 'POST', path, json }: StoredWrite) => JSON.stringify([method, path, json])
export const isSameCall = (a: StoredWrite, b: StoredWrite): boolean => callOf(a) === callOf(b)
/** Whether the user has changed their mind since. */
export const isReplaced = (write: StoredWrite): boolean => writesLike(write).at(-1)?.key !== write.key
/** Without those that a later one in the list replaces. */
export const latestWrites = (writes: readonly StoredWrite[]): StoredWrite[] =>
  writes.filter(({ dedupeKey }, k) => dedupeKey === null || !writes.slice(k + 1).some((later) => later.dedupeKey === dedupeKey))

/** What the server has responded to a write. Neither: nothing yet. */
export interface WriteResult {
  response?: unknown
  refusal?: ApiError
}

/** By key: the results of recent writes. */
const results = perUserMemory(() => new Map<string, { write: StoredWrite; at: number; result: WriteResult }>())
/** Remembers a result for as long as a response may be on its way that lacks the write. */
export function rememberResult(write: StoredWrite, result: WriteResult): void {
  const now = performance.now()
  for (const [key, { at }] of results()) if (now - at > MINUTE) results().delete(key)
  results().set(write.key, { write, at: now, result })
}
export const resultOf = ({ key }: StoredWrite): WriteResult => results().get(key)?.result ?? {}
/** The writes of a kind that were accepted since this time, as `performance.now()`. At the same moment counts: a response may lack them. */
export const acceptedWrites = (kind: string, since: number): StoredWrite[] =>
  [...results().values()].flatMap(({ write, at, result }) => (write.kind === kind && !result.refusal && at >= since ? write : []))
