import { expect, test } from 'vitest'
import { normalizeText } from '#/core/text/normalize'
import type { ChatThread } from '#/messages/records'
import { EMPTY_PERSON } from '#/people/person'
import { namedFirst, searchThread } from './findThreads'
import { lastFailedMessage, lastShownMessage, sortThreads } from './sortThreads'

const NOW = Date.parse('2026-05-10T12:00Z')
const DAY = 24 * 60 * 60_000

/** A conversation whose last message is `days` old. Without `days`, it has no messages. */
function thread(id: number, days?: number, more: Partial<ChatThread> = {}): ChatThread {
  const messages = days === undefined ? [] : [{ id: String(id), mine: false, text: `message ${id}`, at: NOW - days * DAY }]
  const person = { ...EMPTY_PERSON, id, name: `Person ${id}` }
  const flags = { connected: true, priority: false, request: false, muted: false, archived: false, unread: 0, unseen: 0, countedUpTo: id }
  return { id, person, messages, ...flags, ...more }
}
const ids = (threads: ChatThread[]) => threads.map(({ id }) => id)

test('unread conversations with friends come first, and quiet, new, archived and requested ones have their own sections', () => {
  const met = { id: 'sys-1', mine: false, text: '', at: NOW, system: { event: 'met' as const } }
  const inbox = sortThreads(
    [
      thread(1, 2),
      thread(2, 8),
      thread(3, 3, { unread: 2 }),
      thread(4, 1, { unread: 2, muted: true }),
      thread(5, 6, { priority: true }),
      thread(6, 30, { official: true }),
      thread(7, 1, { archived: true }),
      thread(8, 1, { request: true }),
      thread(9, 1, { blocked: true }),
      { ...thread(10), messages: [met] },
      { ...thread(11), person: { ...EMPTY_PERSON, id: 11, online: true } },
    ],
    NOW,
    {},
    new Set([3]),
  )
  expect(ids(inbox.main)).toEqual([5, 3, 4, 1, 6])
  expect(ids(inbox.quiet)).toEqual([2])
  expect(ids(inbox.fresh)).toEqual([11, 10])
  expect(ids(inbox.archived)).toEqual([7])
  expect(ids(inbox.requests)).toEqual([8])
})

test('the main list includes new matches that the user opened this week', () => {
  const threads = [thread(1, 2), ...[4, 5, 6].map((id) => thread(id))]
  const inbox = sortThreads(threads, NOW, { 4: NOW - DAY, 5: NOW - 8 * DAY })
  expect([inbox.main, inbox.fresh].map(ids)).toEqual([
    [4, 1],
    [5, 6],
  ])
})

test('after a block, the row shows what was written during it, and not the line about its end', () => {
  const written = thread(1, 1)
  const unblocked = { id: 'sys-1', mine: false, text: '', at: NOW, system: { event: 'unblocked' as const } }
  const after = { ...written, messages: [...written.messages, unblocked] }
  expect(lastShownMessage({ ...after, unread: 1 })?.text).toBe('message 1')
  expect(lastShownMessage(after)).toBe(unblocked)
})

test('a quiet conversation is in the main list while it has something unread, or something newer than a message that wasn’t sent', () => {
  const unsent = { id: 'me-1', mine: true, text: 'lost', at: NOW - 9 * DAY, state: 'failed' as const }
  const answered = thread(1, 1)
  const threads = [
    { ...answered, messages: [...answered.messages, unsent] },
    { ...thread(2), messages: [unsent] },
    thread(3, 30, { unread: 1 }),
    thread(4, 30, { unread: 1, muted: true }),
  ]
  const { main, quiet } = sortThreads(threads, NOW)
  expect([main, quiet].map(ids)).toEqual([
    [1, 3],
    [2, 4],
  ])
})

test('many first messages from strangers don’t bury a conversation with a friend, and the newest is at the top', () => {
  const strangers = [3, 1, 2].map((days) => thread(days, days, { unread: 1 }))
  const answer = { id: 'me-1', mine: true, text: 'yes', at: NOW - 9 * DAY }
  const answered = thread(5, 5, { unread: 1 })
  const friends = [thread(4, 1.5), { ...answered, messages: [answer, ...answered.messages] }]
  expect(ids(sortThreads([...strangers, ...friends], NOW).main)).toEqual([5, 1, 4, 2, 3])
})

test('a stranger whose invitation to a game the user has declined doesn’t become a friend', () => {
  const refusal = {
    id: 'me-1',
    mine: true,
    text: '',
    at: NOW - 9 * DAY,
    kind: 'game' as const,
    game: { game: 'chess', state: 'declined' as const },
  }
  const stranger = thread(2, 2, { unread: 1 })
  const threads = [{ ...stranger, messages: [refusal, ...stranger.messages] }, thread(1, 1)]
  expect(ids(sortThreads(threads, NOW).main)).toEqual([1, 2])
})

test.each<[string, number, 'failed' | 'sending' | undefined, string | undefined]>([
  ['before a message on its way', 1, 'sending', 'lost'],
  ['before a later answer', 1, undefined, undefined],
  ['after an earlier message', 3, undefined, 'lost'],
])('a message that wasn’t sent is shown as such: %s', (_, days, state, shown) => {
  const lost = { id: 'me-1', mine: true, text: 'lost', at: NOW - 2 * DAY, state: 'failed' as const }
  const other = { id: state ? 'me-2' : '2', mine: true, text: 'other', at: NOW - days * DAY, state }
  expect(lastFailedMessage({ ...thread(1), messages: state ? [lost, other] : [other, lost] })?.text).toBe(shown)
})

test('the search ignores spelling variants and skips blocked people', () => {
  const threads = [
    { ...thread(1, 1), person: { ...EMPTY_PERSON, id: 1, name: 'علی كاظمی' } },
    { ...thread(2, 1), messages: [{ id: '2', mine: true, text: 'می‌روم خانه', at: NOW }] },
    thread(3, 1, { blocked: true }),
    thread(4, 1, { archived: true }),
  ]
  const findThreads = (all: ChatThread[], query: string) => all.filter((chat) => searchThread(chat, normalizeText(query)))
  expect(ids(findThreads(threads, 'کاظمي'))).toEqual([1])
  expect(ids(findThreads(threads, 'می روم'))).toEqual([2])
  expect(ids(findThreads(threads, 'میروم'))).toEqual([2])
  expect(ids(findThreads(threads, 'علیکاظمی'))).toEqual([1])
  expect(ids(findThreads(threads, 'MESSAGE'))).toEqual([1, 4])
})

test('the search for a name finds that person first, also by the username, but not by a number in it', () => {
  const named = (id: number, name: string, username: string) => ({ ...thread(id, id), person: { ...EMPTY_PERSON, id, name, username } })
  const writer = { ...thread(1), messages: [{ id: '1', mine: false, text: 'the same, at 12', at: NOW }] }
  const threads = [writer, named(2, 'Samira', 'sun12'), named(3, 'ندا', 'sam_n')]
  const found = (wanted: string) => namedFirst(threads, wanted).filter((chat) => searchThread(chat, wanted))
  expect(['sam', 'sam_', '12'].map((wanted) => ids(found(wanted)))).toEqual([[2, 3, 1], [3], [1]])
})

test.each([
  ['ولیعصر آدرس', 'آدرس خانه: خیابان ولیعصر', 'آدرس خانه: خیابان ولیعصر'],
  ['heart the', 'The art of cooking', undefined],
  ['flour', 'For the cake we need six eggs, sugar and flour', '…and flour'],
])('the search for "%s" in "%s" shows "%s"', (query, text, shown) => {
  const found = searchThread({ ...thread(1), messages: [{ id: '7', mine: false, text, at: NOW }] }, normalizeText(query))
  expect(found?.message?.text).toBe(shown)
})
