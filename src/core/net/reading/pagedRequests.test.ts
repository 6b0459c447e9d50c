/*
 * Drives paging against a simulated server whose responses the test releases one by one, so that
 * first and further pages can overlap, arrive in the wrong order or fail. The pages go into a
 * store, whose contents the tests compare. The last tests call `withFirstPage` directly, to check
 * what remains below a reloaded first page.
 */
import { expect, test, vi } from 'vitest'
import { create } from 'zustand'
import { joinEntries, pagedRequests, withFirstPage } from './pagedRequests'

// Without a session, `shouldRefetch` is false, and `load` would return true without requesting
// anything.
vi.mock('#/core/session/tokens', async (load) => ({ ...(await load<object>()), hasSession: () => true }))

interface Numbers {
  ids: readonly number[]
  cursor: string | null
}

/** A list on a server with pages of three. Its responses are made at once, and each arrives when the test lets it go. */
function createList(server: number[]) {
  const store = create(() => ({ ids: [] as readonly number[], cursor: null as string | null, loading: false, failed: false }))
  const waiting: { arrive: () => void; fail: () => void }[] = []
  const { load, loadMore } = pagedRequests<Numbers>({
    fetchPage: (cursor) => {
      // A cursor is the index of the next entry, and `Number(null)` is 0, the start.
      const from = Number(cursor)
      const end = from + 3
      // Cut when the request is made, so later changes of `server` don't reach a page under way.
      const page = { ids: server.slice(from, end), cursor: end < server.length ? String(end) : null }
      return new Promise((resolve, reject) => waiting.push({ arrive: () => resolve(page), fail: () => reject(new Error('offline')) }))
    },
    getState: store.getState,
    setState: (change) => store.setState(change),
    showFirst: (page) => store.setState(page),
    showNext: ({ ids, cursor }) => store.setState({ ids: joinEntries(store.getState().ids, ids), cursor }),
  })
  const settle = async (request: Promise<boolean>, how: 'arrive' | 'fail' = 'arrive') => {
    // `loadMore` first awaits the first page, so its request isn't in `waiting` yet when the call
    // returns.
    await expect.poll(() => waiting.length).toBeGreaterThan(0)
    waiting.shift()![how]()
    return request
  }
  return { waiting, load, loadMore, settle, state: store.getState, shown: () => store.getState().ids }
}

test('pages follow each other without duplicates, although new entries have moved the others down', async () => {
  const server = [5, 4, 3, 2, 1]
  const { load, loadMore, settle, shown, waiting } = createList(server)
  await settle(load())
  // Now cursor `3` yields 3, 2, 1 from the longer list; the 3 is already shown and is left out.
  server.unshift(6)
  const both = Promise.all([loadMore(), loadMore()])
  await expect.poll(() => waiting.length).toBe(1)
  waiting.shift()!.arrive()
  expect([await both, shown()]).toEqual([
    [true, true],
    [5, 4, 3, 2, 1],
  ])
  expect(await loadMore()).toBe(true)
})

test('a page that arrives after the list was loaded again is dropped, because it would leave a gap', async () => {
  const server = [6, 5, 4, 3, 2, 1]
  const { load, loadMore, settle, shown, waiting } = createList(server)
  await settle(load())
  const late = loadMore()
  await expect.poll(() => waiting.length).toBe(1)
  server.unshift(7)
  const again = load()
  await expect.poll(() => waiting.length).toBe(2)
  // `pop` releases the newer request first. The older page holds 3, 2, 1, and below 7, 6, 5 it
  // would leave out the 4.
  waiting.pop()!.arrive()
  await again
  expect([await settle(late), shown()]).toEqual([true, [7, 6, 5]])
  for (let pages = 0; pages < 2; pages++) await settle(loadMore())
  expect(shown()).toEqual([7, 6, 5, 4, 3, 2, 1])
})

test('while the list is loaded again, the next page waits for its cursor', async () => {
  const { load, loadMore, settle, shown, waiting } = createList([4, 3, 2, 1])
  await settle(load())
  const again = load()
  const next = loadMore()
  await settle(again)
  await settle(next)
  expect([waiting, shown()]).toEqual([[], [4, 3, 2, 1]])
})

test('a failure leaves what is shown, and the next call tries again', async () => {
  const { load, loadMore, settle, state } = createList([4, 3, 2, 1])
  expect([await settle(load(), 'fail'), state()]).toMatchObject([false, { ids: [], loading: false, failed: true }])
  expect([await settle(load()), state()]).toMatchObject([true, { ids: [4, 3, 2], loading: false, failed: false }])
  // Only a failed first page sets `failed`; paging changes just `loading`. The cursor stays, so
  // the last `loadMore` below can continue from it.
  expect([await settle(loadMore(), 'fail'), state()]).toMatchObject([false, { ids: [4, 3, 2], loading: false, failed: false }])
  expect([await settle(load(), 'fail'), state()]).toMatchObject([false, { ids: [4, 3, 2], loading: false, failed: true }])
  expect([await settle(loadMore()), state()]).toMatchObject([true, { ids: [4, 3, 2, 1], cursor: null }])
})

test.each([
  ['stays if the new first page reaches it', [8, 7, 5], 'b', [8, 7, 5, 4, 3], 'a'],
  ['keeps its order if one of them moves to the top', [4, 7, 6], 'b', [4, 7, 6, 5, 3], 'a'],
  ['goes if there would be a gap', [11, 10, 9], 'b', [11, 10, 9], 'b'],
  ['goes if the first page is the whole list', [7, 6], null, [7, 6], null],
])('what the user has read further down %s', (_, ids, cursor, shown, next) => {
  // In the first case, 5 is third in the known list, so 4 and 3 stay with the known cursor. In the
  // second, 5, 4, 3 lie below the 6, and the 4 goes because it is already at the top. In the
  // third, 9 isn't found, and in the last, a page without a cursor isn't looked up.
  expect(withFirstPage('ids', { ids: [7, 6, 5, 4, 3], cursor: 'a' }, { ids, cursor })).toEqual({ ids: shown, cursor: next })
})

test('an entry that has returned to the top doesn’t hide those that come between', () => {
  const visits = (...list: [id: number, at: number][]) => list.map(([id, at]) => ({ id, at }))
  const known = { visits: visits([3, 30], [2, 20], [1, 10]), cursor: null }
  const page = { visits: visits([1, 50], [4, 40], [3, 30]), cursor: 'b' }
  // 3 is still at its place, so the entries below it are kept, except 1, which is already at the
  // top.
  expect(withFirstPage('visits', known, page, ({ id, at }) => `${id} ${at}`).visits).toEqual(visits([1, 50], [4, 40], [3, 30], [2, 20]))
})
