import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { readJson, writeJson } from '#/core/storage/storedText'
import { itemsOf, optionalList } from '#/lib/readFields'

export interface SearchHistoryEntry {
  kind: 'query' | 'topic' | 'tag' | 'city'
  /** The search text, or the id of what the user has picked. */
  value: string
  label: string
}

const SEARCH_HISTORY_MAX = 8

const isSame = (a: SearchHistoryEntry, b: SearchHistoryEntry) => a.kind === b.kind && a.value === b.value
const isEntry = ({ kind, value, label }: Partial<SearchHistoryEntry>) =>
  ['query', 'topic', 'tag', 'city'].includes(kind ?? '') && typeof value === 'string' && typeof label === 'string'

interface SearchHistory {
  /** Newest first. */
  entries: readonly SearchHistoryEntry[]
  add: (entry: SearchHistoryEntry) => void
  remove: (entry: SearchHistoryEntry) => void
  clear: () => void
}

const KEY = 'kv.search.history'
// Earlier versions of the app stored only the list.
const earlier = itemsOf(readJson(KEY))
if (earlier.length) writeJson(KEY, { state: { entries: earlier } })

/** The user's earlier searches in explore. */
export const useSearchHistory = create<SearchHistory>()(
  persisted(
    (set) => ({
      entries: [],
      add: (entry) =>
        set(({ entries }) => ({ entries: [entry, ...entries.filter((old) => !isSame(old, entry))].slice(0, SEARCH_HISTORY_MAX) })),
      remove: (entry) => set(({ entries }) => ({ entries: entries.filter((old) => !isSame(old, entry)) })),
      clear: () => set({ entries: [] }),
    }),
    {
      name: KEY,
      scope: 'user',
      read: ({ entries }) => ({
        entries: optionalList<SearchHistoryEntry>(entries, 'object').filter(isEntry).slice(0, SEARCH_HISTORY_MAX),
      }),
    },
  ),
)
