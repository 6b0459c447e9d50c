/*
 * Renders the hook with made-up pages and checks that paging ends at a null cursor and that pages
 * of two lists don't mix.
 */
import { expect, test } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { useFurtherPages } from './useFurtherPages'

test('an empty last page is requested once', async () => {
  const requested: string[] = []
  const first = { ids: [3, 2, 1], cursor: 'a' as string | null }
  const { act, result } = await renderHook(() =>
    useFurtherPages('list', 'ids', first, async (cursor) => {
      requested.push(cursor)
      return { ids: [], cursor: null }
    }),
  )
  // `result.current` is read anew each time, because `loadMore` keeps the list of its render. The
  // second call finds a null cursor and returns without a request.
  for (let attempt = 0; attempt < 2; attempt++) await act(() => result.current.loadMore())
  expect([requested, result.current.list]).toEqual([['a'], { ids: [3, 2, 1], cursor: null }])
})

test('a late page of the previous list doesn’t shorten the current one', async () => {
  const lists: Record<string, { ids: number[]; cursor: string | null }> = { a: { ids: [1], cursor: 'a' }, b: { ids: [5], cursor: 'b' } }
  const arrivals: Record<string, () => void> = {}
  const { act, result, rerender } = await renderHook(
    ({ name }: { name: string } = { name: 'a' }) =>
      useFurtherPages(name, 'ids', lists[name]!, (cursor) => {
        return new Promise<(typeof lists)[string]>((resolve) => {
          arrivals[cursor] = () => resolve({ ids: [6], cursor: null })
        })
      }),
    { initialProps: { name: 'a' } },
  )
  const late = result.current.loadMore()
  await rerender({ name: 'b' })
  const next = result.current.loadMore()
  // The page of `b` arrives first and replaces the null that both calls had seen as `known`. When
  // the page of `a` arrives, the state is no longer that null, so the page is ignored.
  for (const [cursor, page] of [
    ['b', next],
    ['a', late],
  ] as const)
    await act(async () => {
      arrivals[cursor]!()
      await page
    })
  expect(result.current.list.ids).toEqual([5, 6])
})
