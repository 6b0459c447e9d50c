/*
 * Exercises the notification list without a server: items go straight into the store by `reset`,
 * `append` or `receive`, and the tests read back the feed, its cursor and the count. Two counts
 * are compared: `unread` in the list's own store, which is null until the server has sent one, and
 * the shown total, which lives in another store and leaves out hidden items. Blocks, reports and
 * access settings are in stores of their own, and changing them changes what the feed contains.
 * The remaining tests call pure helpers for pushes, rows, age bands, quiet hours and expiry.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { useAccessStore } from '#/core/access/accessStore'
import { useUnreadNotificationsStore } from '#/core/unread/useUnreadNotifications'
import { useBlocksStore } from '#/people/blocksStore'
import { useReportQueue } from '#/safety/reports/reportQueue'
import { clockOfMinutes } from './display'
import { bandsOf, foldNotifications } from './foldNotifications'
import { hasExpired, type NotificationItem } from './notificationItem'
import { isQuietNow, useNotificationsStore } from './notificationsStore'
import { parsePushNotification } from './parsePushNotification'
import type { NotificationType } from './registry'

/**
 * Reads the state anew at each call, because an object kept from before an action would still show
 * the old feed.
 */
const store = () => useNotificationsStore.getState()
const shown = () => useUnreadNotificationsStore.getState().total
/**
 * Falls by one with each item made, so that an array written from left to right starts with the
 * newest, as `foldNotifications` requires. It isn't reset between tests; only the order matters,
 * not the value.
 */
let at = 1000
const item = (id: string, fields: Partial<NotificationItem> = {}): NotificationItem => ({
  id,
  type: 'wheel.ready',
  params: {},
  at: at--,
  seen: false,
  ...fields,
})
// The `true` replaces the whole state instead of merging into it. Just this one store is reset, so
// a test that changes blocks or access has to put them back itself.
beforeEach(() => useNotificationsStore.setState(useNotificationsStore.getInitialState(), true))

test('an item counts once, even if it arrives by socket and by push, or twice in one batch', () => {
  store().reset([], null, 4)
  // The outer id 'x' must lose against the id '9' inside `data`. Otherwise the push would look
  // like a different item from the one that came by socket.
  const pushed = parsePushNotification({ id: 'x', data: { id: '9', type: 'wheel.ready', params: '{}', at: '5' } })!
  store().receive([item('9')])
  store().receive([pushed, pushed])
  store().receive([item('10'), item('10')])
  expect(store().feed.map(({ id }) => id)).toEqual(['10', '9'])
  // The server's 4, plus one for '9' and one for '10', whose repeats add nothing.
  expect(store().unread).toBe(6)
})

test('a reported comment can’t be read in the notifications any more', () => {
  store().receive([item('1', { type: 'post.comment', params: { actor: { id: 7, name: 'Sara' }, postId: 11, commentId: 12 } }), item('2')])
  // The key joins the kind with the `commentId` from the item's params, and that is how the report
  // finds item '1'.
  useReportQueue.getState().add({ key: 'comment:12', reasons: ['abuse'], note: '' })
  expect(store().feed.map(({ id }) => id)).toEqual(['2'])
})

test('the list ends after its newest 500 items', () => {
  const page = (from: number) => Array.from({ length: 300 }, (_, k) => item(`${from + k}`))
  store().reset(page(1000), 'more', 0)
  store().append(page(2000), 'even more')
  // Of the 600 items, the first page keeps its 300 and the second adds 200, from '2000' to '2199'.
  // The cursor becomes null although the server offered 'even more', so a full list asks for no
  // further page.
  expect([store().feed.length, store().feed.at(-1)!.id, store().cursor]).toEqual([500, '2199', null])
})

test('a late push doesn’t make a seen item new again', () => {
  store().reset([item('1')], null, 1)
  store().markSeen(['1'])
  // This copy says `seen: false`. Merging must keep the seen mark of the item already there and
  // add nothing to the count.
  store().receive([item('1')])
  expect(store().feed[0]).toMatchObject({ id: '1', seen: true })
  expect(store().unread).toBe(0)
})

test('the count drops when items are seen or removed, never below zero, and is taken from the list until the server sends one', () => {
  store().receive([item('1'), item('2', { seen: true }), item('3')])
  // Without a count from the server, `unread` stays null and the total comes from the unseen
  // items, here '1' and '3'.
  expect([store().unread, shown()]).toEqual([null, 2])
  store().markSeen(['1', '2'])
  expect([store().unread, shown()]).toEqual([null, 1])
  store().setUnread(1)
  // Item '2' had been seen already, so removing it must not lower the count of 1.
  store().remove(['2'])
  expect(shown()).toBe(1)
  // Item '3' takes the count from 1 to 0. Item '4' isn't in the list and must not take off
  // another.
  store().remove(['3', '4'])
  expect(shown()).toBe(0)
  store().setUnread(-3)
  expect(shown()).toBe(0)
  // More than this phone has loaded.
  store().setUnread(60)
  // Without ids, this covers items that aren't loaded too, so 60 drops to 0 rather than by the
  // number of rows in the list.
  store().markSeen()
  expect(shown()).toBe(0)
})

test('the list leaves out unknown types and parts of the app that are switched off for this user', () => {
  const match = item('1', { type: 'match.new' })
  // The cast is needed because `NotificationType` doesn't have this type. Such an item is dropped
  // when the list is set, while its neighbours stay.
  store().reset([match, item('2'), item('3', { type: 'of.tomorrow' as NotificationType })], null, 0)
  expect(store().feed.map(({ id }) => id)).toEqual(['1', '2'])
  useAccessStore.getState().setPhone({ around: 'off', social: 'on', chat: 'open' })
  store().append([item('4')], null)
  store().setUnread(3)
  // The server also counts the match.
  expect(shown()).toBe(1)
  useAccessStore.getState().setPhone(null)
  expect(store().feed.map(({ id }) => id)).toEqual(['2', '4'])
})

test('the channel for account security can’t be switched off', () => {
  store().setChannel('system', false)
  store().setChannel('promos', false)
  // `toMatchObject` looks at these three channels alone. `promos` shows that switching off works
  // in general, and `messages` that the others aren't touched.
  expect(store().channels).toMatchObject({ system: true, promos: false, messages: true })
})

// The messages that give null have no id of their own and also lack usable params, a known type or
// any data. 'm1' takes its id from the message itself and gets empty params. 'm2' names no actor,
// so the app's own sentence can't be filled in and the item becomes a notice with the push's
// title.
test.each([
  [{ data: { type: 'wheel.ready', params: 'no json' } }, null],
  [{ data: { params: '{}' } }, null],
  [{ data: { type: 'of.tomorrow' } }, null],
  [{}, null],
  [
    { id: 'm1', data: { type: 'wheel.ready' } },
    { id: 'm1', type: 'wheel.ready', params: {}, seen: false },
  ],
  [
    { id: 'm2', title: 'Somebody', data: { type: 'people.follow' } },
    { id: 'm2', type: 'system.notice', params: { title: 'Somebody' } },
  ],
])('reading the push %j', (message, found) => {
  const read = parsePushNotification(message)
  if (found) expect(read).toMatchObject(found)
  else expect(read).toBeNull()
})

/**
 * `more` is spread last, so it can even replace the type, which the block test uses to make a turn
 * from the same person.
 */
const like = (id: string, who: number, more: Partial<NotificationItem> = {}) =>
  item(id, { type: 'people.like', params: { actor: { id: who, name: `P${who}` } }, ...more })

test('a day’s likes are one row that shows each person once, and other items stay separate', () => {
  const items = [like('1', 1), item('2'), like('3', 2, { seen: true }), like('4', 1), item('5')]
  const rows = foldNotifications(items, true)
  // The three likes share one key and make one row at the place of the newest. The other two items
  // use their ids as keys and stay apart.
  expect(rows.map(({ ids }) => ids)).toEqual([['1', '3', '4'], ['2'], ['5']])
  // Person 1 appears twice: item '4' adds its id but neither an actor nor to `total`, which stays
  // 2. One unseen item is enough to make the row unseen.
  expect(rows[0]).toMatchObject({ total: 2, seen: false, head: { id: '1' }, actors: [{ id: 1 }, { id: 2 }] })
  // Without gold, their list hides who they are, so that each needs a row of its own.
  expect(foldNotifications(items, false)).toHaveLength(5)
})

test('a block hides the person’s items and their count until it ends, except those about a running match', () => {
  store().reset([like('1', 7), like('2', 8), like('3', 7, { type: 'turn.yours' })], null, 5)
  useBlocksStore.setState({ ids: [7] })
  // Item '1' is hidden, and 5 - 1 = 4. Item '3' has the same actor but is a turn in a match, which
  // a block doesn't hide.
  expect([store().feed.map(({ id }) => id), shown()]).toEqual([['2', '3'], 4])
  // Live events contain the server's count, which still includes them.
  store().receive([like('4', 7, { at: 9999 })])
  store().setUnread(6)
  // Two hidden unseen likes, '1' and '4', are now taken off: 6 - 2 = 4.
  expect([store().feed.map(({ id }) => id), shown()]).toEqual([['2', '3'], 4])
  useBlocksStore.setState({ ids: [] })
  expect([store().feed.map(({ id }) => id), shown()]).toEqual([['4', '1', '2', '3'], 6])
  useBlocksStore.setState({ ids: [7] })
  // The hidden likes have to be marked too. If they stayed unseen, they would be taken off the
  // next count of 1 and nothing would be shown.
  store().markSeen()
  store().setUnread(1)
  expect(shown()).toBe(1)
  // `beforeEach` doesn't reset this store, so the block would reach the tests below.
  useBlocksStore.setState({ ids: [] })
})

test('a row never contains items from two sections of the list', () => {
  const day = 86_400_000
  const now = 30 * day
  // Pairs on both sides of each limit. An age of exactly one day is already 'earlier', and exactly
  // seven days is 'older', because `bandsOf` compares with `<`.
  const ages = [0, day - 1, day, 7 * day - 1, 7 * day]
  // These likes would all fold into one row if the list weren't split by age first.
  const bands = bandsOf(
    ages.map((age, k) => like(String(k), k, { at: now - age })),
    now,
    true,
  )
  expect(bands.map(({ band, entries }) => [band, entries[0]!.ids])).toEqual([
    ['today', ['0', '1']],
    ['earlier', ['2', '3']],
    ['older', ['4']],
  ])
})

// From 22:00 to 08:00 the start is greater than the end (1320 and 480 minutes), so the range
// passes midnight: 23:30 and 07:59 are inside. The end itself is outside. From 00:30 to 08:00 is a
// plain range, and 23:30 lies after it.
test.each([
  ['22:00', '08:00', '23:30', true],
  ['22:00', '08:00', '07:59', true],
  ['22:00', '08:00', '08:00', false],
  ['00:30', '08:00', '23:30', false],
])('with quiet hours from %s to %s, it is quiet at %s: %s', (from, to, now, quiet) => {
  const minutes = (time: string) => Number(time.slice(0, 2)) * 60 + Number(time.slice(3))
  store().setQuiet({ quietFrom: minutes(from), quietTo: minutes(to) })
  // A date text with a time but no offset is read as local time, so the result doesn't depend on
  // the time zone of the machine.
  vi.useFakeTimers({ now: new Date(`2026-12-20T${now}:00`) })
  // Registered before the expectations, so that the real clock returns even if one of them fails.
  onTestFinished(() => void vi.useRealTimers())
  expect(isQuietNow()).toBe(quiet)
  // Changes the switch alone. The first expectation already relies on quiet hours being on from
  // the start.
  store().setQuiet({ quietOn: false })
  expect(isQuietNow()).toBe(false)
})

test.each([
  ['turn.yours', {}, 60, false],
  ['turn.yours', { deadline: null }, 60, false],
  ['turn.yours', { deadline: 30_000 }, 60, true],
  ['game.queue', {}, 60, false],
  ['game.queue', {}, 120, true],
] as const)('%s with %j has expired after %d seconds: %s', (type, params, seconds, expired) => {
  // Passing `now` keeps the server's clock out of it: 60 seconds after 1000 is 61000. A type
  // without a time limit counts as infinite and never expires.
  expect(hasExpired(item('1', { type, params, at: 1000 }), 1000 + seconds * 1000)).toBe(expired)
})

test('quiet hours are shown as clock times', () => {
  const persian = (value: number) => value.toLocaleString('fa')
  // The leading zeros must come from the given number format as well, so 30 minutes is '۰۰:۳۰' and
  // not a mix of two kinds of digits.
  expect([30, 480, 1439].map((minutes) => clockOfMinutes(minutes, persian))).toEqual(['۰۰:۳۰', '۰۸:۰۰', '۲۳:۵۹'])
})
