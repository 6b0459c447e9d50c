import { create, type StoreApi } from 'zustand'
import { onUserLeft, openStores, persisted } from '#/lib/persistedStore'
import type { Fields } from '#/lib/readFields'
import { anything, flag, listed, mapped, oneOf, orNull, record, shaped, text } from '#/lib/shapes'
import { outdated, readJson } from '#/lib/storedText'
import { type ApiError, apiRequest, isRefusal } from './apiClient'
import { keepRetrying } from './retry'
import { onSessionChange } from './sessionChange'
import { sharedRead } from './sharedRead'
import { hasSession } from './tokens'

// What `sharedValues` stores, and how it is sent.

/** The stores of some values. The first one holds them. */
export type Stores = readonly Pick<StoreApi<unknown>, 'subscribe'>[]

export interface Call {
  method: 'PUT' | 'PATCH'
  path: string
  json: object
}

interface Asked extends Call {
  /** The request is repeated with this idempotency key, because a new request could undo a later choice on another phone. */
  key: string
  values: Fields
  /** Whether an attempt may have reached the server. */
  isSent: boolean
  /** Something must come first, which only the feature's code knows. */
  isCovered: boolean
}

export interface Kept {
  /** What the server has, as far as this phone knows. Before the first reading: what the phone began with. A missing field is sent. */
  known: Fields
  /** Fields that the account may not have. */
  untold: string[]
  /** Values of earlier requests without an answer. The server may have them. */
  unclear: Fields
  /** The latest request, until it is answered. */
  asked: Asked | null
}
export const NOTHING: Kept = { known: {}, untold: [], unclear: {}, asked: null }

interface Shared {
  by: Record<string, Kept>
  /** A guest has brought their data to a new account, which still has to receive it. */
  isBrought: boolean
}

interface Kind {
  stores: Stores
  begin: () => void
  send: () => Promise<unknown>
  count: () => number
  answered: (values: Fields, reply: unknown, askedAt: number | null) => void
  refused: (values: Fields, error: ApiError) => void
}
/** The values whose code is loaded. */
export const kinds = new Map<string, Kind>()

/** The name of the entry that stores the values. */
const entryOf = ([store]: Stores): string => [...openStores].find(([, { subscribe }]) => subscribe === store?.subscribe)?.[0] ?? ''
/** The entry is missing or damaged, so its store has its defaults, which the user hasn't chosen. */
export function isEntryLost(stores: Stores): boolean {
  const entry = entryOf(stores)
  return !!entry && readJson(entry) === null
}

/** The state as it is stored. */
let noted: Shared
/**
 * If storage is full, a new choice may be stored in its old form. Together with a newer `known`, that would look like a wish to undo it, so
 * the older one is stored too.
 */
function note(now: Shared): Shared {
  const old = [...kinds].flatMap(([name, { stores }]) =>
    outdated.has(entryOf(stores)) ? [[name, { ...NOTHING, ...noted.by[name], asked: null }]] : [],
  )
  noted = { ...now, by: { ...now.by, ...Object.fromEntries(old) } }
  return noted
}

export const useShared = create<Shared>()(
  persisted((): Shared => ({ by: {}, isBrought: false }), {
    name: 'kv.shared',
    whose: 'phone',
    keep: note,
    onRead: note,
    read: shaped({
      by: mapped(
        record({
          known: mapped(anything),
          untold: listed(text),
          unclear: mapped(anything),
          asked: orNull(
            record({
              key: text,
              values: mapped(anything),
              isSent: flag,
              isCovered: flag,
              method: oneOf(['PUT', 'PATCH']),
              path: text,
              json: mapped(anything),
            }),
          ),
        }),
      ),
    }),
  }),
)
export const keptOf = (name: string) => useShared.getState().by[name] ?? NOTHING
export const keep = (name: string, change: Partial<Kept>) =>
  useShared.setState(({ by }) => ({ by: { ...by, [name]: { ...NOTHING, ...by[name], ...change } } }))

onUserLeft((isSameUser) => {
  useShared.setState({ by: {}, isBrought: isSameUser })
  for (const { begin } of kinds.values()) begin()
})

export const same = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b)
export const pick = (from: Fields, test: (field: string, value: unknown) => boolean): Fields =>
  Object.fromEntries(Object.entries(from).filter(([field, value]) => value !== undefined && test(field, value)))
export const isEmpty = (fields: Fields) => !Object.keys(fields).length

/** Values whose request is under way. */
export const underWay = new Set<string>()

/** Sends the request that waits for an answer. Works without the feature's code. */
export async function deliver(name: string): Promise<'done' | 'lost' | ApiError> {
  const { asked } = keptOf(name)
  if (!asked || !hasSession()) return 'lost'
  const { key, values, isSent, method, path, json } = asked
  keep(name, { asked: { ...asked, isSent: true } })
  const askedAt = performance.now()
  underWay.add(name)
  try {
    const reply = await apiRequest(path, { method, json, idempotencyKey: key })
    const { known, untold, unclear } = keptOf(name)
    const isOther = (field: string) => !(field in values)
    keep(name, { known: { ...known, ...values }, untold: untold.filter(isOther), unclear: pick(unclear, isOther), asked: null })
    kinds.get(name)?.answered(values, reply, isSent ? null : askedAt)
    return 'done'
  } catch (error) {
    if (!isRefusal(error)) return 'lost'
    const kind = kinds.get(name)
    // Otherwise it is refused again once the code is there.
    if (kind) keep(name, { asked: null })
    kind?.refused(values, error)
    return error
  } finally {
    underWay.delete(name)
  }
}

/** What is being prepared and sent. */
export const running = new Map<string, Promise<ApiError | null>>()
export function start(name: string, run: () => Promise<ApiError | null>): Promise<ApiError | null> {
  const ended = run().finally(() => running.delete(name))
  running.set(name, ended)
  return ended
}

/** Sends all waiting values, also those whose code isn't loaded. */
export async function sendSharedValues(): Promise<void> {
  const stored = Object.entries(useShared.getState().by).flatMap(([name, { asked }]) => (asked && !asked.isCovered ? name : []))
  const bare = stored.filter((name) => !kinds.has(name) && !running.has(name))
  await Promise.all([
    ...[...kinds.values()].map(({ send }) => send()),
    ...bare.map((name) => start(name, () => deliver(name).then(() => null))),
  ])
}
export const sendLater = sharedRead(() =>
  keepRetrying(async () => {
    await sendSharedValues()
    return countUnsentValues() === 0
  }),
)
// Until the session change is complete, what waits may belong to the previous account.
onSessionChange(() => queueMicrotask(sendSharedValues))

/** How many values of these names the server may not have yet. */
export const countUnsentValues = (isCounted: (name: string) => boolean = () => true): number =>
  Object.entries(useShared.getState().by)
    .filter(([name]) => isCounted(name))
    .reduce((sum, [name, { asked }]) => sum + (kinds.get(name)?.count() ?? (asked ? 1 : 0)), 0)
