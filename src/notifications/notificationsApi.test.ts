/*
 * Checks that the phone's list and the server's agree although requests overlap, fail or are sent
 * late. Each test begins with a new user who has three unseen items, whose ids are in `ids` in the
 * order of the feed. The realtime connection isn't started here, so new items come by request,
 * mostly through `refreshNotifications`. Changes show in the store at once and reach the server
 * later through the write queue, which `sendQueuedWrites` empties on demand. `hold` delays a
 * response and `trouble` makes a route fail, so that a test can look at the state in between.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { queuedKinds, sendQueuedWrites } from '#/core/net/writing/writeQueue'
import { notifyUser } from '../../dev/server/routes/notifications'
import { standInForTests } from '../../dev/server/standInForTests'
import type { User } from '../../dev/server/world'
import {
  clearNotifications,
  deleteNotifications,
  listenForNotifications,
  loadAllNotifications,
  loadMoreNotifications,
  loadNotifications,
  markNotificationRead,
  provideStaleLists,
  refreshNotifications,
  reloadNotifications,
  seeNotifications,
} from './notificationsApi'
import { useNotificationsStore } from './notificationsStore'

const server = standInForTests()
const store = () => useNotificationsStore.getState()
/**
 * One text per item, such as '12 seen', so that order and seen marks are compared together.
 */
const shown = () => store().feed.map(({ id, seen }) => `${id}${seen ? ' seen' : ''}`)

let ids: string[]
let user: User
beforeEach(async () => {
  user = await server.signIn()
  for (let k = 0; k < 3; k++) notifyUser(server.standIn, user, 'wheel.ready', {})
  await refreshNotifications()
  ids = store().feed.map(({ id }) => id)
  expect(ids).toHaveLength(3)
})

/** Removes an item as a swipe does. */
function remove(id: string): Promise<void> {
  // Takes the row out at once. The returned promise is about the server alone.
  store().remove([id])
  return deleteNotifications([id])
}

test('items seen one after another are reported together, and don’t count until then', async () => {
  for (const id of ids) seeNotifications([id])
  expect(store().unread).toBe(0)
  notifyUser(server.standIn, user, 'wheel.ready', {})
  await refreshNotifications()
  // The server still counts four, because the report about the first three hasn't been sent. They
  // are taken off on the phone, which leaves 1.
  expect(store().unread).toBe(1)
  await sendQueuedWrites()
  const reports = server.standIn.calls.filter(({ path }) => path === '/me/notifications/seen')
  // Exactly one request, with the ids in the order in which they were seen. The store keeps ids as
  // texts, while the report contains numbers.
  expect(reports.map(({ body }) => body)).toEqual([{ ids: ids.map(Number) }])
  // The server now leaves out the three by itself. Taking them off again would give less than 1.
  expect(store().unread).toBe(1)
})

test('an item that the user opens is taken off the count once', async () => {
  const counts: (number | null)[] = []
  // `subscribe` returns the function that ends it, which runs after the test. Each state change is
  // recorded, so a wrong count that lasts for just a moment is caught as well.
  onTestFinished(useNotificationsStore.subscribe(({ unread }) => counts.push(unread)))
  seeNotifications([ids[0]!])
  void markNotificationRead(ids[0]!)
  await sendQueuedWrites()
  // A 1 would mean that the same item was taken off twice, a 3 that it came back for a while.
  // Repeated values don't matter, hence the sets.
  expect(new Set(counts)).toEqual(new Set([2]))
})

test('what the user has read further down stays when the connection returns', async () => {
  for (let k = 0; k < 60; k++) notifyUser(server.standIn, user, 'wheel.ready', {})
  await refreshNotifications()
  await loadMoreNotifications()
  expect(store().feed).toHaveLength(63)
  notifyUser(server.standIn, user, 'wheel.ready', {})
  await remove(store().feed[50]!.id)
  await refreshNotifications()
  // One item came and one was removed, so 63 remain. A refresh that started over with the first
  // page would shorten the list and bring back a cursor.
  expect([store().feed.length, store().cursor]).toEqual([63, null])
})

test('without a socket, nothing is missing from the list, however many items come between two requests', async () => {
  // The spy must be in place before `listenForNotifications`, whose timer function is then taken
  // from the last call and run by hand instead of waiting for it.
  const timer = vi.spyOn(globalThis, 'setInterval')
  listenForNotifications()
  const requestNew = timer.mock.calls.at(-1)![0]
  // Rising times give the 70 items a clear order.
  for (let k = 0; k < 70; k++) notifyUser(server.standIn, user, 'wheel.ready', {}, Date.now() + k)
  requestNew()
  await expect.poll(() => store().feed.length).toBeGreaterThan(3)
  // If the new items don't fit into one response, a gap remains between them and the three known
  // ones. Following the cursor has to fill it: 3 + 70 = 73.
  while (store().cursor) await loadMoreNotifications()
  expect(store().feed).toHaveLength(73)
})

test('a filtered list stays when the connection returns, also while it loads, and gets the new items', async () => {
  for (let k = 0; k < 60; k++) notifyUser(server.standIn, user, 'people.viewDigest', { count: k })
  const letGo = server.standIn.hold('GET /me/notifications')
  const loading = loadNotifications('rewards')
  await letGo.reached
  // This refresh has to finish while the filtered request is still held, and must not replace the
  // list that the user is waiting for.
  await refreshNotifications()
  letGo()
  await loading
  // The 60 digests don't belong to this filter, so the first three items are left.
  expect(shown()).toEqual(ids)
  notifyUser(server.standIn, user, 'wheel.ready', {})
  await refreshNotifications()
  const countRewards = () => store().feed.filter(({ type }) => type === 'wheel.ready').length
  expect(countRewards()).toBe(4)
  await reloadNotifications()
  expect([countRewards(), store().filter]).toEqual([4, 'rewards'])
})

test('the next page of a filtered list isn’t added to the whole list that has replaced it', async () => {
  // Half of the 120 belong to 'rewards', so with the first three there are 63 of them, in a list
  // that isn't the whole one.
  for (let k = 0; k < 120; k++) notifyUser(server.standIn, user, k % 2 ? 'wheel.ready' : 'people.viewDigest', { count: k })
  await loadNotifications('rewards')
  // The filtered page is asked for while the whole list is loading. Its items and its cursor
  // belong to a list that is gone.
  await Promise.all([loadAllNotifications(), loadMoreNotifications('rewards')])
  while (store().cursor) await loadMoreNotifications()
  // 3 + 120. A foreign page or cursor would leave items out or add some twice.
  expect(store().feed).toHaveLength(123)
})

test('a filter that couldn’t be loaded stays an error when new items of other kinds arrive', async () => {
  await loadNotifications('games')
  // Enough failures that repeated attempts fail as well.
  server.standIn.trouble({ on: 'GET /me/notifications', status: 503, times: 99 })
  await loadNotifications('rewards')
  server.standIn.endTroubles()
  notifyUser(server.standIn, user, 'people.viewDigest', { count: 1 })
  await refreshNotifications()
  // The refresh itself succeeds, but it says nothing about the filter that never loaded, and an
  // empty list would look like an answer.
  expect(store().state).toBe('error')
})

test('an item removed while the list loads doesn’t come back', async () => {
  const letGo = server.standIn.hold('GET /me/notifications')
  const reading = refreshNotifications()
  await letGo.reached
  await remove(ids[0]!)
  letGo()
  await reading
  // The response can still contain the removed item, so the removal has to be applied to both the
  // list and the count.
  expect([shown(), store().unread]).toEqual([ids.slice(1), 2])
})

test.each([
  ['marked as seen', () => seeNotifications()],
  [
    'cleared',
    () => {
      store().clear()
      void clearNotifications()
    },
  ],
])('items that are all %s while the list loads stay so', async (_, change) => {
  const letGo = server.standIn.hold('GET /me/notifications')
  const reading = refreshNotifications()
  await letGo.reached
  // Not awaited: the list is let go at once, so the result can't depend on the server having
  // handled the change first.
  change()
  letGo()
  await reading
  // One expectation for both rows: an empty feed passes, and so does one in which each item is
  // seen.
  expect([shown().filter((line) => !line.endsWith('seen')), store().unread]).toEqual([[], 0])
})

test('changes that the server doesn’t know yet are applied to its list', async () => {
  server.standIn.trouble({ on: 'DELETE /me/notifications/:id', status: 503, times: 99 })
  server.standIn.trouble({ on: 'POST /me/notifications/seen', status: 503, times: 99 })
  // Resolves although the server refuses the request, because the change is kept for later.
  await remove(ids[0]!)
  seeNotifications([ids[1]!])
  await refreshNotifications()
  // The server still sends three unseen items. One removed and one seen leave a count of 1.
  expect([shown(), store().unread]).toEqual([[`${ids[1]} seen`, ids[2]], 1])
})

test('items seen offline stay seen, and later ones are new', async () => {
  server.standIn.trouble({ on: 'POST /me/notifications/seen', status: 503, times: 99 })
  seeNotifications()
  // Waits until the report is in the queue. The next item must come after it, to show that a late
  // report doesn't cover what the user hasn't seen.
  await expect.poll(queuedKinds).toEqual(['notification'])
  notifyUser(server.standIn, user, 'wheel.ready', {})
  server.standIn.endTroubles()
  await sendQueuedWrites()
  await refreshNotifications()
  expect([shown().filter((line) => line.endsWith('seen')).length, store().unread]).toEqual([3, 1])
})

test('clearing the list doesn’t remove items that have arrived since', async () => {
  const letGo = server.standIn.hold('DELETE /me/notifications/clear', { status: 503 })
  const cleared = clearNotifications()
  await letGo.reached
  notifyUser(server.standIn, user, 'wheel.ready', {})
  letGo()
  await cleared
  await refreshNotifications()
  expect(shown()).toHaveLength(4)
})

test('only an item that has arrived since makes lists stale, not one that returns after a filter', async () => {
  const read = vi.fn(async () => {})
  provideStaleLists({ wheel: read } as never)
  await loadNotifications('people')
  // Now the three wheel items aren't in the feed. Comparing a response with the visible rows alone
  // would take them for new ones.
  expect(store().feed).toEqual([])
  await refreshNotifications()
  expect(read).not.toHaveBeenCalled()
  notifyUser(server.standIn, user, 'wheel.ready', {})
  await refreshNotifications()
  expect(read).toHaveBeenCalledOnce()
  // A tap in the phone's tray has marked it as seen.
  notifyUser(server.standIn, user, 'wheel.ready', {}, Date.now(), true)
  await refreshNotifications()
  // The new item arrives already seen and must still make the list stale, so being unseen can't be
  // the test for being new.
  expect(read).toHaveBeenCalledTimes(2)
})

test.each([null, {}, { data: null }, '<html>'])('the response %j is an error, not an empty list', async (body) => {
  // `beforeEach` has already loaded a list. Starting from the first state shows that the bad
  // response sets the error and leaves the count unknown, null and not 0.
  useNotificationsStore.setState(useNotificationsStore.getInitialState(), true)
  // The status is 200, so the error has to be recognised from the body.
  server.standIn.trouble({ on: 'GET /me/notifications', status: 200, body })
  await refreshNotifications()
  expect([store().state, store().unread]).toEqual(['error', null])
})
