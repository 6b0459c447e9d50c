import { serverNow } from '#/core/clock/serverClock'
import { fieldsOf, idOf } from '#/lib/readFields'
import { orElse } from '#/lib/rethrowBug'
import { apiRequest } from '../request/apiClient'
import { dedupe } from '../request/dedupe'
import { requestTimeOf } from '../request/responseAge'
import type { Topic } from '../request/topics'
import { shouldRefetch } from './shouldRefetch'

/** Requests the first page of a list, or the one that `cursor` names. `path` has a query, at least the limit. Throws without a response. */
export async function requestPage(path: string, cursor: string | null, reads: readonly Topic[], signal?: AbortSignal) {
  const query = cursor ? `&cursor=${encodeURIComponent(cursor)}` : ''
  const response = await apiRequest(path + query, { reads, signal })
  const { data, meta } = fieldsOf(response)
  return { data, meta: fieldsOf(meta), cursor: idOf(fieldsOf(meta).cursor), requestedAt: requestTimeOf(response) }
}

/** What a feature keeps beside the entries of a list. */
export interface RequestState {
  /** A page is loading. */
  loading: boolean
  /** The last request for the first page got no response. */
  failed: boolean
  /** When the first page was last loaded; 0 if the list has changed since. */
  at: number | null
}
export const NOT_REQUESTED: RequestState = { loading: false, failed: false, at: null }

/** What a feature says about a list that the server sends page by page. The list itself is in the feature's store. */
interface PagedRequests<Page> {
  /** Requests the first page, or the one that `cursor` names. Throws if there is no response. */
  fetchPage: (cursor: string | null) => Promise<Page>
  /** `cursor` names the page below what is shown; null at the end. */
  getState: () => Partial<RequestState> & { cursor: string | null }
  setState: (change: Partial<RequestState> & { loading: boolean }) => void
  /** Says whether the next page is loading. By default, that is `loading`, too. */
  setPaging?: (isPaging: boolean) => void
  showFirst: (page: Page) => void
  showNext: (page: Page) => void
  /** `load` doesn't ask again within this time, in ms, unless the user has changed something of what the list `reads`. */
  freshMs?: number
  reads?: readonly Topic[]
}

/** The rules for requesting a list page by page. Both functions return false if there was no response, and leave what is shown. */
export function pagedRequests<Page>({
  fetchPage,
  getState,
  setState,
  setPaging = (loading) => setState({ loading }),
  showFirst,
  showNext,
  freshMs = 0,
  reads = [],
}: PagedRequests<Page>) {
  /** The latest request for the first page. Further pages wait for it, and those that were requested before it no longer fit. */
  let firstPage: Promise<boolean> | null = null

  async function readFirstPage(): Promise<boolean> {
    setState({ loading: true })
    const page = await fetchPage(null).catch(orElse(null))
    if (page) showFirst(page)
    setState({ loading: false, failed: !page, ...(page && { at: serverNow() }) })
    return !!page
  }
  const refresh = dedupe(() => {
    firstPage = readFirstPage()
    return firstPage
  })

  const readNextPage = dedupe(async (): Promise<boolean> => {
    const before = firstPage
    await before
    const { cursor } = getState()
    if (!cursor) return true
    setPaging(true)
    const page = await fetchPage(cursor).catch(orElse(null))
    if (page && before === firstPage) showNext(page)
    setPaging(false)
    return !!page
  })

  return {
    /** Loads the first page, with an account and unless the list is recent. `force`: for callers who know of a change. */
    load: async (force = false): Promise<boolean> => {
      const { at = null, failed } = getState()
      return !shouldRefetch(at, freshMs, reads, force || failed) || (force ? refresh.runAgain() : refresh())
    },
    loadMore: (): Promise<boolean> => readNextPage(),
  }
}

/** An entry of a list: something with an id, or only the id of something that is stored elsewhere. */
type Entry = number | { id: number | string } | { key: string }
const keyOf = (entry: Entry) => (typeof entry === 'number' ? entry : 'key' in entry ? entry.key : entry.id)

/** Adds a page to a list. Entries that have moved down meanwhile come a second time, and are left out. */
export function joinEntries<Item extends Entry>(known: readonly Item[], more: readonly Item[]): Item[] {
  const keys = new Set<unknown>()
  return [...known, ...more].filter((entry) => !keys.has(keyOf(entry)) && keys.add(keyOf(entry)))
}

/** A part of a list. Its entries are in the field `Key`. */
export type Part<Key extends string> = Record<Key, readonly Entry[]> & { cursor: string | null }

/**
 * What the user has read below a new first page stays, so that nobody loses their place. If the page doesn't reach it, there would be a gap.
 * `placeOf` tells whether an entry is still at its place.
 */
export function withFirstPage<Key extends string, Page extends Part<Key>>(
  key: Key,
  known: Part<Key>,
  page: Page,
  placeOf: (entry: Page[Key][number]) => unknown = keyOf,
): Page {
  const end = page[key].map(placeOf).at(-1)
  const last = page.cursor ? known[key].map(placeOf).indexOf(end) : -1
  const below = last < 0 ? [] : known[key].slice(last + 1)
  return { ...page, [key]: joinEntries(page[key], below), cursor: below.length ? known.cursor : page.cursor }
}
