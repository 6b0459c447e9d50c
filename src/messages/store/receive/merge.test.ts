import { expect, test } from 'vitest'
import { type ChatMessage, type ChatThread, type KnownThread, toThread } from '#/messages/records'
import type { ApiConversation } from '#/messages/wire'
import { mergeThreadList } from '../list/mergeList'
import { countUnread, lastOf, mergePage, prependOlder, putMessage, renewOlder, replaceMessage } from './merge'

const line = (id: number | string, more: Partial<ChatMessage> = {}): ChatMessage => ({
  id: String(id),
  mine: false,
  text: String(id),
  at: Number(id) || 0,
  ...more,
})
const row = (id: number, more: Partial<ApiConversation> = {}): ApiConversation => ({
  id,
  kind: 'support',
  muted: false,
  archived: false,
  unread: 0,
  last: { message_id: 9, mine: false, at: 9, preview: 'nine' },
  ...more,
})
const thread = (messages: ChatMessage[], more: Partial<ChatThread> = {}): ChatThread => ({ ...toThread(row(1), messages)!, ...more })
const preview = (id: number) => ({ id: String(id), mine: false, at: id, text: id === 9 ? 'nine' : String(id) })
const context = { newestAsked: 5, isWhole: true }
const ids = ({ messages }: KnownThread) => messages.map(({ id }) => id)

const local = line('sys-1', { at: 2.5, kind: 'system' })
const waiting = line('me-1', { mine: true, state: 'failed' })
test.each<[string, KnownThread, number[], string | null, string[], string | null | undefined]>([
  ['the first page of a conversation is taken as it is', thread([]), [4, 5], 'c', ['4', '5'], 'c'],
  [
    'a page that overlaps with known messages is joined to them',
    thread(
      [1, 2, 3, 4].map((id) => line(id)),
      { older: 'a' },
    ),
    [4, 5],
    'c',
    ['1', '2', '3', '4', '5'],
    'a',
  ],
  ['a gap', thread([line(1), line(2), local]), [4, 5], 'c', ['sys-1', '4', '5'], 'c'],
  ['a gap before a message that arrived live', thread([line(1), line(5)], { wholeUpTo: 1 }), [4, 5], 'c', ['4', '5'], 'c'],
  ['messages that are missing in the whole history are removed', thread([1, 2, 3].map((id) => line(id))), [1, 3], null, ['1', '3'], null],
  ['local messages keep their place', thread([line(2), local, line(3)]), [2, 3, 4], 'c', ['2', 'sys-1', '3', '4'], 'c'],
  ['a message that is newer than the page stays', thread([line(3), line(6)]), [3, 4], 'c', ['3', '4', '6'], 'c'],
  ['a conversation that was emptied on the server is emptied here', thread([line(3)]), [], null, [], null],
])('%s', (_, before, page, older, after, goesOn) => {
  const mergeOver = (over: KnownThread) => mergePage(over, { messages: page.map((id) => line(id)), older }, context)
  const merged = mergeOver(before)
  expect([ids(merged), merged.older]).toEqual([after, goesOn])
  // Merging the same page again changes nothing, so nothing is rendered or written again.
  expect(mergeOver(merged)).toBe(merged)
})

test('a message that was edited or deleted only on this phone is shown as the server has it', () => {
  const before = thread([line(1, { deleted: true }), line(2, { text: 'new', editedAt: 1 })])
  expect(mergePage(before, { messages: [line(1), line(2)], older: null }, context).messages).toEqual([line(1), line(2)])
})

test('older messages that are gone on the server are removed, but an empty page says nothing of those before it', () => {
  const before = thread([line(1), line(2), line(3), local])
  const left = (page: number[], older: string | null) => ids(renewOlder(before, { messages: page.map((id) => line(id)), older }, 3))
  expect([left([1], null), left([2], 'c'), left([], 'c')]).toEqual([['1', '3', 'sys-1'], ids(before), ids(before)])
})

test('fields that only the phone has survive the server’s copy', () => {
  const voice = { src: 'a', duration: 1, peaks: [] }
  const before = thread([line(1, { voice: { ...voice, played: true }, clientId: 'me-1', mine: true, seen: true })])
  const [copy] = mergePage(before, { messages: [line(1, { voice, mine: true, seen: false, editedAt: 5 })], older: null }, context).messages
  expect(copy).toMatchObject({ clientId: 'me-1', seen: true, editedAt: 5, voice: { played: true } })
})

test('a message is placed by its id, and a reply gets its quote', () => {
  const after = putMessage(thread([line(1), line(3)]), line(2, { replyToId: '1' }))
  expect(ids(after)).toEqual(['1', '2', '3'])
  expect(after.messages[1]!.replyTo).toMatchObject({ id: '1', text: '1' })
  // The same event from two channels counts once, and can't undo an edit.
  const edited = replaceMessage(after, line(2, { text: 'new', editedAt: 9 }))
  expect(putMessage(edited, line(2))).toBe(edited)
})

test.each<[string, Partial<ChatThread>, string[]]>([
  ['that was never read', { wholeUpTo: 0 }, ['2', '4']],
  ['whose older messages aren’t loaded', {}, ['4']],
])('a message that arrives after the reply to it, in a conversation %s', (_, known, expected) => {
  expect(ids(putMessage(thread([line(4)], known), line(2)))).toEqual(expected)
})

test('older messages fill in the quotes of newer replies', () => {
  const after = prependOlder(thread([line(3, { replyToId: '1' })], { older: 'a' }), { messages: [line(1), line(2)], older: null })
  expect([ids(after), after.older, after.messages[2]!.replyTo?.id]).toEqual([['1', '2', '3'], null, '1'])
  expect(prependOlder(after, { messages: [line(1)], older: 'a' })).toBe(after)
})

test('the server’s list decides which conversations exist, and unchanged ones stay the same objects', () => {
  const threads = mergeThreadList([], [row(1), row(2), row(3)], () => null)
  const [one, two, three] = threads
  expect(mergeThreadList(threads, [row(1), row(2), row(3)], () => null)).toBe(threads)
  expect(mergeThreadList(threads, [row(2, { unread: 4 }), row(1)], () => null)).toEqual([{ ...two, unseen: 4 }, one])
  expect(mergeThreadList(threads, [row(1)], (thread) => (thread.id === 3 ? thread : null))).toEqual([one, three])
  const gone = row(1, { kind: 'direct', with: null })
  expect(mergeThreadList(threads, [gone], (thread) => thread)).toEqual([two, three])
})

test('the conversations of the next page follow those with newer messages, and new matches keep their places', () => {
  const said = (id: number, at: number) => row(id, { last: { message_id: id, mine: false, at, preview: 'a' } })
  const met = (id: number) => row(id, { last: null })
  const first = mergeThreadList([], [met(1), said(2, 30), met(3), said(4, 20)], () => null)
  const all = mergeThreadList(first, [met(5), said(6, 10)], (thread) => thread)
  expect(all.map(({ id }) => id)).toEqual([1, 2, 3, 4, 5, 6])
})

test.each<[string, Partial<ChatMessage>, boolean]>([
  ['a text is deleted', {}, true],
  ['a photo, too', { text: '', kind: 'photo' }, true],
  ['a notice never has one', { text: '', kind: 'notice' }, false],
  ['neither has a kind that only a later version knows', { text: '' }, false],
])('the newest message has no preview in the server’s list: %s', (_, fields, isDeleted) => {
  const list = [row(1, { last: { message_id: 9, mine: false, at: 9, preview: '' } })]
  const [merged] = mergeThreadList([thread([line(9, fields)])], list, () => null)
  expect(!!merged!.messages[0]!.deleted).toBe(isDeleted)
})

test.each<[string, Partial<ChatThread>, number]>([
  ['all that the server counts', {}, 2],
  ['none if the conversation is archived', { archived: true }, 0],
  ['none if the other user is blocked', { blocked: true }, 0],
  ['no deleted ones', { messages: [line(1), line(2, { deleted: true })] }, 1],
  ['none that the user has just read', { readUpTo: 1 }, 1],
  ['none if the user has read all, although the messages aren’t loaded', { messages: [], last: preview(2), readUpTo: 2 }, 0],
  ['none if the user has read all, although the older ones aren’t loaded', { unseen: 9, readUpTo: 3 }, 0],
  ['all that the server counts if the newest aren’t loaded', { last: preview(4), readUpTo: 2 }, 2],
  ['none that were deleted with the conversation', { messages: [line(2)], older: null }, 1],
])('unread messages that count: %s', (_, fields, count) => {
  expect(countUnread(thread([line(1), line(2), line(3, { mine: true })], { unseen: 2, ...fields }))).toBe(count)
})

const last = preview(9)
test.each<[string, Partial<ChatThread>, string | undefined]>([
  ['none without any messages', {}, undefined],
  ['the one from the list if no messages are loaded', { last }, 'nine'],
  ['the one from the list if it is newer', { last, messages: [line(8)] }, 'nine'],
  ['the one on the phone if it is newer', { last, messages: [line(10)] }, '10'],
  ['an unsent one', { last, messages: [line(8), { ...waiting, at: 10 }] }, 'me-1'],
  ['the newest one, if an unsent one is older', { last, messages: [line(8), waiting] }, 'nine'],
  ['the same without a list', { messages: [line(8), waiting] }, '8'],
  ['the previous one if the newest is deleted', { messages: [line(8), line(9, { deleted: true })] }, '8'],
  ['the same, although an older list still has it', { last, messages: [line(8), line(9, { deleted: true })] }, '8'],
  ['the deleted one if there is no other', { last, messages: [line(9, { text: '', deleted: true })] }, ''],
  ['none if the two people have only met', { messages: [line('sys-1', { kind: 'system', system: { event: 'met' } })] }, undefined],
])('last message in the inbox: %s', (_, fields, words) => {
  expect(lastOf(thread([], fields), true)?.text).toBe(words)
})

test('the inbox doesn’t quote deleted messages', () => {
  const before = thread([line(8), line(9)], { last, pinnedId: '9' })
  const after = replaceMessage(before, line(9, { text: '', deleted: true }))
  expect(lastOf(after)?.text).toBe('8')
  expect(after.pinnedId).toBeUndefined()
})

test('replies quote the current text of a message, and nothing from a deleted one', () => {
  const photo = line(1, { kind: 'photo', text: 'the sea' })
  const quote = { id: '1', mine: false, text: 'the sea', kind: 'photo' as const }
  const before = thread([photo, line(2, { replyTo: quote })])
  const quoted = (after: ChatMessage) => replaceMessage(before, after).messages[1]?.replyTo
  expect(quoted({ ...photo, text: 'the lake', editedAt: 5 })).toEqual({ ...quote, text: 'the lake' })
  const erased = { ...photo, text: '', deleted: true } as const
  expect(quoted(erased)).toEqual({ ...quote, text: '', kind: 'text' })
  // The original is older than the loaded messages.
  expect(replaceMessage(thread([line(2, { replyTo: quote })]), erased).messages[0]?.replyTo).toMatchObject({ text: '' })
})
