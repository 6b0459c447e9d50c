import type { StateCreator, StoreApi } from 'zustand'
import { type PersistOptions, persist } from 'zustand/middleware'
import { MARKS_KEY, type Mark, readMarks, readText, removeText, storedNames, writeText } from './storedText'
import { tellFault } from './tellFault'

type StoredForm = { state: unknown; version?: number }

/** Storage that never fails: what can't be read counts as absent, what can't be written stays in memory. */
const storage = {
  getItem(name: string): StoredForm | null {
    try {
      const stored: unknown = JSON.parse(readText(name) ?? 'null')
      const sound = stored && typeof stored === 'object' && 'state' in stored && stored.state && typeof stored.state === 'object'
      return sound ? (stored as StoredForm) : null
    } catch {
      return null
    }
  },
  setItem: (name: string, value: StoredForm): void => writeText(name, JSON.stringify(value)),
  removeItem: removeText,
}

const kindOf = (value: unknown) => (value === null ? 'null' : Array.isArray(value) ? 'list' : typeof value)

/** A stored field of another kind than its default is damage, and the default holds. Where that is `null`, anything may follow. */
function mergeSound<T>(stored: unknown, current: T): T {
  const merged = { ...current } as Record<string, unknown>
  for (const [name, value] of Object.entries((stored ?? {}) as object)) {
    // Read as damaged.
    if (value === undefined) continue
    const usual = merged[name]
    if (usual == null) merged[name] = value
    else if (kindOf(usual) === kindOf(value)) merged[name] = kindOf(usual) === 'object' ? mergeSound(value, usual) : value
  }
  return merged as T
}

type Some<Value> = true extends Value ? true : false
/**
 * Whether damage can hide in a value of this kind. Its default tells a text from a number, but nothing of what a list or a map holds, what
 * stands where there may be `null`, or which words there are.
 */
type Hides<V> = unknown extends V
  ? true
  : [V] extends [boolean]
    ? false
    : [Extract<V, null | undefined>] extends [never]
      ? V extends string | number
        ? string extends V
          ? false
          : number extends V
            ? false
            : true
        : V extends readonly unknown[]
          ? true
          : V extends object
            ? string extends keyof V
              ? true
              : number extends keyof V
                ? true
                : Some<{ [K in keyof V]-?: Hides<V[K]> }[keyof V]>
            : false
      : true
type Doubtful<T> = {
  [K in keyof T as T[K] extends (...args: never[]) => unknown ? never : Some<Hides<T[K]>> extends true ? K : never]: T[K]
}
type MaybeDamaged<T> = { [K in keyof T]: T[K] | undefined }

/**
 * How the fields are read in which damage can hide: a store that has any doesn't compile without it. What is `undefined` then has its default.
 * `lib/shapes` says in short what a field must look like.
 */
type Reader<T> = [keyof Doubtful<T>] extends [never]
  ? { read?: (stored: Record<string, unknown>) => Partial<T> }
  :
      | { keep?: undefined; read: (stored: Record<string, unknown>) => MaybeDamaged<Doubtful<T>> & Partial<T> }
      | { keep: (state: T) => object; read: (stored: Record<string, unknown>) => Partial<T> }

interface KeptOptions<T, Kept> {
  /** The entry in local storage: `kv.<area>`. */
  name: string
  version?: number
  /**
   * Whose it is. Without a word it is the person's, and gone when another account enters. `phone`: it stays, whoever comes. `account`: it
   * names people or posts by their numbers. Until a guest's phone has found a server these are the samples', and later others'.
   */
  whose?: 'phone' | 'account'
  /** The server can tell it again: where storage is full, it is the first to go. */
  spare?: boolean
  /** What is stored; everything but the actions, unless told. */
  keep?: (state: NoInfer<T>) => Kept
  /** Brings an older stored state to this version. Without it an entry of another version is ignored. */
  migrate?: (stored: Record<string, unknown>, version: number) => Partial<NoInfer<T>>
  /** Runs after the entry was read back, also when there was none. */
  onRead?: (state: NoInfer<T>) => void
}

/** A store that survives a restart. A damaged entry gives the defaults and touches no other store. */
export function kept<T extends object, Kept = Partial<T>>(
  create: StateCreator<T, [], []>,
  options: KeptOptions<T, Kept> & Reader<NoInfer<T>>,
) {
  const {
    name,
    version = 0,
    whose,
    spare,
    keep,
    migrate,
    read,
    onRead,
  }: KeptOptions<T, Kept> & {
    read?: (stored: Record<string, unknown>) => Partial<T>
  } = options
  mark(name, [whose ?? [], spare ? 'spare' : []].flat() as Mark[])
  const owned: StateCreator<T, [], []> = (set, get, store) => {
    open.set(name, store)
    return create(set, get, store)
  }
  return persist<T, [], [], Kept>(owned, {
    name,
    version,
    storage: storage as PersistOptions<T, Kept>['storage'],
    partialize: keep ?? ((state) => Object.fromEntries(Object.entries(state).filter(([, value]) => typeof value !== 'function')) as Kept),
    migrate: (stored, from) => {
      try {
        return (migrate?.(stored as Record<string, unknown>, from) ?? {}) as Kept
      } catch (error) {
        tellFault(error)
        return {} as Kept
      }
    },
    merge: (stored, current) => {
      try {
        return mergeSound(stored && read ? { ...stored, ...read(stored as Record<string, unknown>) } : stored, current)
      } catch (error) {
        tellFault(error)
        return current
      }
    },
    // What fails in here is caught by the library, which calls again and tells the error.
    onRehydrateStorage: () => (state, error) => (state ? onRead?.(state) : tellFault(error)),
  } as PersistOptions<T, Kept>)
}

const marks = readMarks()
/** They are about to be written. */
let marked = false
const OWNER_KEY = phoneText('kv.owner')
phoneText(MARKS_KEY)
let owner = readText(OWNER_KEY)
/** The stores whose code is loaded, by the names of their entries. */
const open = new Map<string, Resettable>()
type Resettable = Pick<StoreApi<unknown>, 'setState' | 'getInitialState' | 'subscribe'>
const begin = (store: Resettable) => store.setState(store.getInitialState(), true)

/** Let go of what modules hold in memory for a person. */
const memories = new Set<() => void>()

type Ending = (along: readonly string[]) => void
const endings = new Set<Ending>()
/**
 * Runs when another account enters, after all that was here of the one before is gone: who looks at what is left would take the rest for the
 * next one's wishes. `along`: the entries that the same person has brought.
 */
export const onOwnerLeft = (run: Ending): void => void endings.add(run)

/** Of what modules hold in memory, that which names people or posts by their numbers. */
const numbered = new Set<Resettable>()

/**
 * For a store that keeps nothing but holds what is a person's, such as a list that was read for them: it goes with them all the same.
 * `account`: as for an entry.
 */
export function forgetWithOwner(store: Resettable, whose?: 'account'): void {
  memories.add(() => begin(store))
  if (whose) numbered.add(store)
}

/**
 * What a module itself keeps in memory for a person, such as when it last asked: `const mine = ownMemory(() => ({ askedAt: 0 }))`, then
 * `mine().askedAt`. It begins anew for whoever enters next.
 */
export function ownMemory<T extends object>(begin: () => T): () => T {
  let held = begin()
  memories.add(() => {
    held = begin()
  })
  return () => held
}

/** For an entry that is plain text and no store's, and stays on the phone whoever comes. Gives its name. A person's needs nothing. */
export function phoneText(name: string): string {
  mark(name, ['phone'])
  return name
}

function mark(name: string, own: Mark[]): void {
  if (String(marks[name] ?? []) === String(own)) return
  if (own.length) marks[name] = own
  else delete marks[name]
  // Many stores come at once.
  if (!marked) queueMicrotask(writeMarks)
  marked = true
}

function writeMarks(): void {
  marked = false
  writeText(MARKS_KEY, JSON.stringify(marks))
}

/** Whether an entry names people or posts by their numbers. */
export const isNumbered = (name: string): boolean => !!marks[name]?.includes('account')

/** The account whose data is kept here; null before the first one. */
export const keptOwner = (): string | null => owner

/** Another tab of this browser has let somebody else in: what this page shows is no longer theirs. */
export function isOwnerElsewhere(): boolean {
  const now = readText(OWNER_KEY)
  return owner !== null && now !== null && now !== owner
}

/** From here on, what is kept belongs to this account. Of the one before, only the entries named in `along` are left. */
export function changeOwner(to: string, along: 'all' | readonly string[] = []): void {
  const before = owner
  if (to === before) return
  owner = to
  writeText(OWNER_KEY, to)
  // What somebody did before they entered anywhere is theirs.
  if (before === null) return
  const stays = (name: string) => (along === 'all' ? !isNumbered(name) : !!marks[name]?.includes('phone') || along.includes(name))
  for (const name of new Set([...open.keys(), ...storedNames()])) {
    if (stays(name)) continue
    const store = open.get(name)
    if (store) begin(store)
    removeText(name)
  }
  if (along === 'all') numbered.forEach(begin)
  else {
    for (const forget of memories) forget()
    for (const run of endings) run(along)
  }
}

/** Lets go of all that the server can tell again, for when something odd in it may have done harm. */
export function dropSpare(): void {
  for (const name of new Set([...open.keys(), ...storedNames()])) {
    if (!marks[name]?.includes('spare')) continue
    const store = open.get(name)
    if (store) begin(store)
    removeText(name)
  }
}

export { open as openStores }
