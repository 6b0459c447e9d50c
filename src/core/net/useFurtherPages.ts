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
  const [known, setKnown] = useState<{ name: unknown; page: Page } | null>(null)
  const list = known?.name === name ? withFirstPage(key, known!.page, first) : first

  /** Returns false if there was no response. */
  async function loadMore(): Promise<boolean> {
    if (!list.cursor) return true
    const page = await fetchPage(list.cursor).catch(orElse(null))
    if (page) setKnown({ name, page: { ...list, [key]: joinEntries(list[key], page[key]), cursor: page.cursor } })
    return !!page
  }
  return { list, loadMore }
}
