import type { StateCreator } from 'zustand'
import { type PersistOptions, persist } from 'zustand/middleware'

type StoredForm = { state: unknown; version?: number }

/** Storage that never fails: what can't be read counts as absent, what can't be written stays in memory. */
const storage = {
  getItem(name: string): StoredForm | null {
    try {
      const stored: unknown = JSON.parse(localStorage.getItem(name) ?? 'null')
      const sound = stored && typeof stored === 'object' && 'state' in stored && stored.state && typeof stored.state === 'object'
      return sound ? (stored as StoredForm) : null
    } catch {
      return null
    }
  },
  setItem(name: string, value: StoredForm): void {
    try {
      localStorage.setItem(name, JSON.stringify(value))
    } catch {
      // full or refused
    }
  },
  removeItem(name: string): void {
    try {
      localStorage.removeItem(name)
    } catch {
      // refused
    }
  },
}

const kindOf = (value: unknown) => (value === null ? 'null' : Array.isArray(value) ? 'list' : typeof value)

/** A stored field of another kind than its default is damage, and the default holds. Where that is `null`, anything may follow. */
function mergeSound<T>(stored: unknown, current: T): T {
  const merged = { ...current } as Record<string, unknown>
  for (const [name, value] of Object.entries((stored ?? {}) as object)) {
    const usual = merged[name]
    if (usual == null || kindOf(usual) === kindOf(value)) merged[name] = value
  }
  return merged as T
}

interface KeptOptions<T, Kept> {
  /** The entry in local storage: `kv.<area>`. */
  name: string
  version?: number
  /** What is stored; everything but the actions, unless told. */
  keep?: (state: NoInfer<T>) => Kept
  /** Brings an older stored state to this version. Without it an entry of another version is ignored. */
  migrate?: (stored: Record<string, unknown>, version: number) => Partial<NoInfer<T>>
  /** Runs after the entry was read back, also when there was none. */
  onRead?: (state: NoInfer<T>) => void
}

/** A store that survives a restart. A damaged entry gives the defaults and touches no other store. */
export function kept<T extends object, Kept = Partial<T>>(create: StateCreator<T, [], []>, options: KeptOptions<T, Kept>) {
  const { name, version = 0, keep, migrate, onRead } = options
  return persist<T, [], [], Kept>(create, {
    name,
    version,
    storage: storage as PersistOptions<T, Kept>['storage'],
    partialize: keep ?? ((state) => Object.fromEntries(Object.entries(state).filter(([, value]) => typeof value !== 'function')) as Kept),
    migrate: (stored, from) => {
      try {
        return (migrate?.(stored as Record<string, unknown>, from) ?? {}) as Kept
      } catch {
        return {} as Kept
      }
    },
    merge: mergeSound,
    onRehydrateStorage: () => (state) => state && onRead?.(state),
  } as PersistOptions<T, Kept>)
}
