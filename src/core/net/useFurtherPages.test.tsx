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
  for (let attempt = 0; attempt < 2; attempt++) await act(() => result.current.loadMore())
  expect([requested, result.current.list]).toEqual([['a'], { ids: [3, 2, 1], cursor: null }])
})
