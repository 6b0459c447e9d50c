import { useState } from 'react'
import { orElse } from '#/lib/rethrowBug'
import { joinEntries, type Part, withFirstPage } from './pagedRequests'

/**
 * For a list that only one component shows: adds further pages to the first one, which the component loads itself. `name` tells the list from
 * the one that it shows next. `key` is the field that contains the entries.
 */
export function useFurtherPages<Key extends string, Page extends Part<Key>>(
  name: unknown,
  key: Key,
  first: Page,
  fetchPage: (cursor: string) => Promise<Page>,
) {
  /** The list with its further pages, and the first page to which they were added. */
  const [known, setKnown] = useState<{ name: unknown; first: Page; all: Page } | null>(null)
  const list = !known || known.name !== name ? first : known.first === first ? known.all : withFirstPage(key, known.all, first)

  /** Returns false if there was no response. */
  async function loadMore(): Promise<boolean> {
    if (!list.cursor) return true
    const page = await fetchPage(list.cursor).catch(orElse(null))
    const all = page && { ...list, [key]: joinEntries(list[key], page[key]), cursor: page.cursor }
    // Meanwhile, another list may have got further pages.
    if (all) setKnown((now) => (now === known ? { name, first, all } : now))
    return !!page
  }
  return { list, loadMore }
}
