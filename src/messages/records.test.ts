import { expect, test } from 'vitest'
import { attachReplies, type ChatMessage, previewFromWire, toChatMessage, toThread } from './records'
import { type ApiConversation, type ApiMessage, parseMessage } from './wire'

const ME = 1
const message = (fields: Partial<ApiMessage>): ApiMessage => ({
  id: 40,
  conversation_id: 9,
  sender_id: 2,
  kind: 'text',
  text: 'hi',
  at: 5,
  ...fields,
})
const read = (fields: Partial<ApiMessage>, readUpTo: number | null = null) =>
  toChatMessage(parseMessage({ ...message(fields) })!, ME, readUpTo)

test('the user’s own message counts as seen up to the other user’s read mark', () => {
  expect(read({ sender_id: ME }, 40).seen).toBe(true)
  expect(read({ sender_id: ME }, 39).seen).toBe(false)
  expect(read({ sender_id: ME }).seen).toBe(false)
  expect(read({}, 40).seen).toBeUndefined()
})

test('reactions are listed one by one between two people, and as counts in a channel', () => {
  const reactions = [{ emoji: 'love', user_id: ME }]
  expect(read({ reactions })).toMatchObject({ reactions: [{ emoji: 'love', mine: true }] })
  expect(read({ reactions: [null, ...reactions] as never }).reactions).toHaveLength(1)
  expect(read({ reactions: [], reactions_summary: [{ emoji: 'love', count: 3 }], my_reaction: null })).toMatchObject({
    reactions: undefined,
    reactionCounts: [{ emoji: 'love', count: 3 }],
    myReaction: null,
  })
  expect(read({}).myReaction).toBeUndefined()
})

test.each([
  ['voice', { src: 'a.ogg', duration: 3, peaks: [0.5, 1, 40] }, { voice: { src: 'a.ogg', duration: 3, peaks: [0.5, 1, 0.4] } }],
  ['voice', { src: 'a.ogg', peaks: Array(9999).fill(1) }, { voice: { src: 'a.ogg', duration: 0, peaks: Array(200).fill(1) } }],
  ['voice', {}, { voice: undefined }],
  ['photo', { src: 'a.webp', w: '3' }, { photo: { src: 'a.webp', w: 3, h: 0 } }],
  ['game', { game: 'chess', state: 'accepted', invite_id: 4 }, { game: { game: 'chess', state: 'accepted', inviteId: 4 } }],
  [
    'game',
    { game: 'ludo', state: 'result', my_score: 3, their_score: 1 },
    { game: { game: 'ludo', state: 'result', myScore: 3, theirScore: 1 } },
  ],
  ['game', { game: 'curling', state: 'accepted', invite_id: 4 }, { game: { game: 'curling', state: 'invite', inviteId: 4 } }],
  ['game', { game: 'nard', state: 'accepted', invite_id: 4 }, { game: { game: 'nard', state: 'accepted', inviteId: 4 } }],
  [
    'post',
    { post_id: 8, src: 'p.webp', author: { id: 3, name: 'Sara' } },
    { post: { id: 8, author: { id: 3, name: 'Sara', photo: '', fallback: '' } } },
  ],
  ['post', { post_id: 8, gone: true }, { post: undefined }],
  ['post', { post_id: 0 }, { post: undefined }],
  ['notice', { title: { fa: 'سلام', en: 'Hi' }, tone: 'gold' }, { notice: { tone: 'gold' } }],
  ['notice', { title: 'x' }, { notice: undefined }],
  [
    'notice',
    { title: { fa: 'سلام' }, body: null, media: { kind: 'photo' }, from: { name: null }, buttons: [null, { label: 'x', action: null }] },
    { notice: { title: { fa: 'سلام', en: 'سلام' }, media: undefined, from: undefined, buttons: [{ label: 'x', action: {} }] } },
  ],
  ['sticker', { set: 'noto', code: '1f600' }, { sticker: { set: 'noto', code: '1f600', char: 'hi' } }],
  ['sticker', { src: 'a.webp' }, { sticker: { char: 'hi', img: 'a.webp' } }],
  ['hologram', { src: 'a' }, { kind: undefined }],
])('a %s message with the data %j', (kind, payload, kept) => {
  const message = read({ kind, payload })
  for (const [name, value] of Object.entries(kept))
    expect(message[name as keyof ChatMessage]).toEqual(value && expect.objectContaining(value))
})

test('a deleted sticker has no content', () => {
  expect(read({ kind: 'sticker', deleted: true, text: null, payload: { code: 'x' } }).sticker).toBeUndefined()
})

const chat = (fields: Partial<ApiConversation> = {}): ApiConversation => ({
  id: 9,
  muted: false,
  archived: false,
  unread: 0,
  with: { id: 2 },
  ...fields,
})

test('conversations are read from the server’s records', () => {
  expect(toThread(chat({ with: null }), [])).toBeNull()
  expect(toThread(chat(), [read({ sender_id: ME })])).toMatchObject({ person: { id: 2 }, connected: false })
  expect(toThread(chat(), [read({})])?.connected).toBe(true)
  expect(toThread(chat({ their_read_up_to: 3 }), [])?.connected).toBe(true)
  const channel = toThread(chat({ kind: 'channel', channel: { members: 12 }, with: { id: 2, name: 'News', avatar: 'n.webp' } }), [])
  expect(channel).toMatchObject({
    official: true,
    members: 12,
    person: { id: 9, name: 'News', photos: ['n.webp'], fallback: '', seal: 'account' },
  })
  expect(toThread(chat({ kind: 'support', with: null }), [])).toMatchObject({
    support: true,
    person: { id: 9, name: 'پشتیبانی کیورا' },
  })
})

test.each([
  ['📷', { kind: 'photo', text: '' }],
  ['constructor', { kind: undefined, text: 'constructor' }],
  ['', { text: '', deleted: true }],
  [null, { text: '', deleted: undefined }],
])('the preview %j', (preview, shown) => {
  expect(previewFromWire(chat({ last: { message_id: 4, mine: true, at: null, preview }, their_read_up_to: 4 }))).toMatchObject({
    ...shown,
    seen: true,
    at: 0,
  })
})

test('a conversation without messages has no preview', () => {
  expect(previewFromWire(chat({ last: { message_id: null, mine: false, at: null, preview: null } }))).toBeUndefined()
})

test('replies quote messages that are on the phone, and other messages stay unchanged', () => {
  const older = read({ id: 3, kind: 'photo', payload: { src: 'a' } })
  const [first, answer, lost] = [read({ id: 4 }), read({ id: 5, reply_to: 3 }), read({ id: 6, reply_to: 1 })]
  const found = attachReplies([first, answer, lost], [older])
  expect(found[1]?.replyTo).toEqual({ id: '3', mine: false, text: older.text, kind: 'photo' })
  expect([found[0], found[2]]).toEqual([first, lost])
  expect(found[0]).toBe(first)
})
