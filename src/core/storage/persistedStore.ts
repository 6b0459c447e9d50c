import type { StateCreator, StoreApi } from 'zustand'
import { type PersistOptions, persist } from 'zustand/middleware'
import { rethrowBug } from '#/lib/rethrowBug'
import { MARKS_KEY, type Mark, readJson, readMarks, readText, removeText, storedNames, writeJson, writeText } from './storedText'

type StoredForm = { state: unknown; version?: number }

/** Storage that never fails. Unreadable entries count as missing, and what can't be written stays in memory. */
const storage = {
  getItem(name: string): StoredForm | null {
    const stored = readJson(name)
    const isIntact = stored && typeof stored === 'object' && 'state' in stored && stored.state && typeof stored.state === 'object'
    if (!isIntact) damagedEntries.add(name)
    return isIntact ? (stored as StoredForm) : null
  },
  setItem: writeJson,
  removeItem: removeText,
}

const kindOf = (value: unknown) => (value === null ? 'null' : Array.isArray(value) ? 'list' : typeof value)

/** Names of entries in which something was unreadable, and was replaced by its default. */
export const damagedEntries = new Set<string>()

/**
 * A stored field of another type than its default is damaged, so it gets the default, and `markDamaged` is called. If the default is
 * `null`, any value is accepted.
 */
function mergeIntact<T>(stored: unknown, current: T, markDamaged: () => void): T {
  const merged = { ...current } as Record<string, unknown>
  for (const [name, value] of Object.entries((stored ?? {}) as object)) {
    // The reader has found it damaged.
    if (value === undefined) continue
    const defaultValue = merged[name]
    if (defaultValue == null) merged[name] = value
    else if (kindOf(defaultValue) === kindOf(value))
      merged[name] = kindOf(defaultValue) === 'object' ? mergeIntact(value, defaultValue, markDamaged) : value
    else markDamaged()
  }
  return merged as T
}

type IsPlain<V> = [V] extends [boolean] ? true : [V, string] extends [string, V] ? true : [V, number] extends [number, V] ? true : false
/** The fields that need a reader: all but plain booleans, strings and numbers, whose default shows whether a stored value is intact. */
type FieldsToRead<T> = {
  [K in keyof T as T[K] extends (...args: never[]) => unknown ? never : IsPlain<T[K]> extends true ? never : K]: T[K]
}
type MaybeDamaged<T> = { [K in keyof T]: T[K] | undefined }

/**
 * Checks the stored fields. Those that it returns as `undefined` get their default. `lib/schema` has short descriptions of what a field must
 * look like.
 */
type Reader<T> = [keyof FieldsToRead<T>] extends [never]
  ? { read?: (stored: Record<string, unknown>) => Partial<T> }
  :
      | { partialize?: undefined; read: (stored: Record<string, unknown>) => MaybeDamaged<FieldsToRead<T>> & Partial<T> }
      | { partialize: (state: T) => object; read: (stored: Record<string, unknown>) => Partial<T> }

/**
 * - `phone`: it always stays.
 * - `user`: it stays until another user signs in, and moves to any account that a guest gets. For settings, drafts and unfinished games.
 * - `firstAccount`: a guest without an account takes it into their first one, but it doesn't move from one account to another. For data
 *   that the phone manages until a server takes over, such as balances.
 * - `account`: it moves to no other account. For data about people, posts and rewards, which are only samples before the first account.
 */
type Scope = 'phone' | 'user' | 'firstAccount' | 'account'

interface PersistedOptions<T, Kept> {
  /** The entry in local storage: `kv.<area>`. */
  name: string
  version?: number
  /** The owner of the entry, which decides whether the entry stays when the account changes. */
  scope: Scope
  /** Selects data for the next user, such as a link that was opened while nobody was signed in. */
  handOver?: (state: NoInfer<T>) => Partial<NoInfer<T>> | false
  /** The server can send the data again, so it is removed first when the storage is full. */
  isCache?: boolean
  /** Selects the stored data. Default: everything except the actions. */
  partialize?: (state: NoInfer<T>) => Kept
  /** Converts an older stored state to this version. Without it, an entry of an older version is ignored. */
  migrate?: (stored: Record<string, unknown>, version: number) => Partial<NoInfer<T>>
  /** Runs after the entry was read, even if there was none. */
  onRehydrate?: (state: NoInfer<T>) => void
}

/** A store that survives a restart. If its entry is damaged, it gets its defaults, and no other store is affected. */
export function persisted<T extends object, Kept = Partial<T>>(
  create: StateCreator<T, [], []>,
  options: PersistedOptions<T, Kept> & Reader<NoInfer<T>>,
) {
  const {
    name,
    version = 0,
    scope,
    handOver,
    isCache,
    partialize,
    migrate,
    read,
    onRehydrate,
  }: PersistedOptions<T, Kept> & {
    read?: (stored: Record<string, unknown>) => Partial<T>
  } = options
  setMarks(name, [scope === 'user' ? [] : scope, isCache ? 'spare' : []].flat() as Mark[])
  const createRegistered: StateCreator<T, [], []> = (set, get, store) => {
    openStores.set(name, store)
    if (handOver) handovers.set(name, () => handOver(get()))
    return create(set, get, store)
  }
  return persist<T, [], [], Kept>(createRegistered, {
    name,
    version,
    storage: storage as PersistOptions<T, Kept>['storage'],
    partialize:
      partialize ?? ((state) => Object.fromEntries(Object.entries(state).filter(([, value]) => typeof value !== 'function')) as Kept),
    migrate: (stored, from) => {
      // A newer version of the app has written it, and was withdrawn. `merge` checks its fields.
      if (from > version) return stored as Kept
      try {
        if (migrate) return migrate(stored as Record<string, unknown>, from) as Kept
      } catch (error) {
        rethrowBug(error)
      }
      damagedEntries.add(name)
      return {} as Kept
    },
    merge: (stored, current) => {
      const markDamaged = () => void damagedEntries.add(name)
      try {
        const given = (stored ?? {}) as Record<string, unknown>
        const checked = stored && read ? (read(given) as Record<string, unknown>) : {}
        if (Object.keys(checked).some((field) => checked[field] === undefined && given[field] !== undefined)) markDamaged()
        return mergeIntact({ ...given, ...checked }, current, markDamaged)
      } catch (error) {
        rethrowBug(error)
        markDamaged()
        return current
      }
    },
    // The library catches errors from this function, and calls it again with the error.
    onRehydrateStorage: () => (state, error) => (state ? onRehydrate?.(state) : rethrowBug(error)),
  } as PersistOptions<T, Kept>)
}

const marks = readMarks()
/** Whether the marks are about to be written. */
let marked = false
const OWNER_KEY = phoneKey('kv.owner')
phoneKey(MARKS_KEY)
let owner = readText(OWNER_KEY)
const LEFT_KEY = phoneKey('kv.left')
/** After a sign-out, the few entries that are left still belong to this account. */
const leftAccount = readText(LEFT_KEY)
export const storeLeftAccount = (account: string | null): void => writeText(LEFT_KEY, account)
/** The stores whose code is loaded, by the names of their entries. */
export const openStores = new Map<string, Resettable>()
const handovers = new Map<string, () => object | false>()
type Resettable = Pick<StoreApi<unknown>, 'setState' | 'getInitialState' | 'subscribe'>
const resetStore = (store: Resettable) => store.setState(store.getInitialState(), true)

/** Functions that reset what modules hold in memory for a user. */
const memories = new Set<() => void>()

type Ending = (isSameUser: boolean) => void
const endings = new Set<Ending>()
/**
 * Runs when another account signs in, after all data of the previous one is gone. Before that, what is left could be mistaken for the new
 * user's choices. `isSameUser`: a guest has got another account and has taken their data along.
 */
export const onUserLeft = (run: Ending): void => void endings.add(run)

/** The stores in memory that contain ids of people or posts. */
const numbered = new Set<Resettable>()

/**
 * For a store that isn't persisted but holds a user's data, such as a list that was read for them. It is reset when another account signs
 * in. `account`: the same as for an entry.
 */
export function resetPerUser(store: Resettable, scope?: 'account'): void {
  memories.add(() => resetStore(store))
  if (scope) numbered.add(store)
}

/**
 * A module's own data in memory for the current user, such as the time of its last request:
 * `const memory = perUserMemory(() => ({ requestedAt: 0 }))`, then `memory().requestedAt`. It is reset for the next user.
 */
export function perUserMemory<T extends object>(createValue: () => T): () => T {
  let value = createValue()
  memories.add(() => {
    value = createValue()
  })
  return () => value
}

/**
 * For an entry that is plain text, belongs to no store, and always stays on the phone. Returns its name. A user's entries don't need this.
 */
export function phoneKey(name: string): string {
  setMarks(name, ['phone'])
  return name
}

function setMarks(name: string, entryMarks: Mark[]): void {
  if (String(marks[name] ?? []) === String(entryMarks)) return
  if (entryMarks.length) marks[name] = entryMarks
  else delete marks[name]
  // Many stores are created at once, so their marks are written together.
  if (!marked) queueMicrotask(writeMarks)
  marked = true
}

function writeMarks(): void {
  marked = false
  writeJson(MARKS_KEY, marks)
}

/** Whether an entry stays when a guest gets another account. */
export const isKeptWithUser = (name: string): boolean => !marks[name]?.some((mark) => mark === 'firstAccount' || mark === 'account')

/** The account whose data is stored here; null before the first one. */
export const storedOwner = (): string | null => owner

/** Whether another user has signed in from another tab of this browser. This page still shows the previous user's data. */
export function isOwnerChangedInOtherTab(): boolean {
  const now = readText(OWNER_KEY)
  return owner !== null && now !== null && now !== owner
}

/**
 * From now on, the stored data belongs to this account. `by`: another user, a guest who gets another account, or one who gets their first.
 * `isInBackground`: the user may be in the middle of something, so the data that modules hold in memory stays, too.
 */
export function changeOwner(to: string, by: 'another' | 'guest' | 'newcomer' = 'another', isInBackground = false): void {
  const before = owner
  if (to === before) return
  owner = to
  writeText(OWNER_KEY, to)
  // Data from before the first account belongs to the new one.
  if (before === null && (leftAccount === null || leftAccount === to)) return
  const isKept = {
    newcomer: (name: string) => !marks[name]?.includes('account'),
    guest: isKeptWithUser,
    another: (name: string) => !!marks[name]?.includes('phone'),
  }[by]
  isResetting = true
  for (const name of new Set([...openStores.keys(), ...storedNames()])) {
    if (isKept(name)) continue
    const store = openStores.get(name)
    const handedOver = by === 'another' && handovers.get(name)?.()
    if (store) resetStore(store)
    removeText(name)
    if (handedOver) store?.setState(handedOver)
  }
  for (const forget of isInBackground ? [...numbered].map((store) => () => resetStore(store)) : memories) forget()
  isResetting = false
  if (!isInBackground) for (const run of endings) run(by !== 'another')
}

let isResetting = false
/** Whether stores get their defaults for another user, which nobody has chosen. */
export const areStoresResetting = (): boolean => isResetting

/** Removes everything that the server can send again, in case something unusual in it has caused harm. */
export function dropCaches(): void {
  for (const name of new Set([...openStores.keys(), ...storedNames()])) {
    if (!marks[name]?.includes('spare')) continue
    const store = openStores.get(name)
    if (store) resetStore(store)
    removeText(name)
  }
}
