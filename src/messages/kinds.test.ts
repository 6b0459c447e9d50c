import { expect, test } from 'vitest'
import { isForwardable, KIND_NAMES, previewText } from './kinds'
import { toChatMessage } from './records'
import { eraseMessage } from './store/change/messageChanges'
import { parseMessage } from './wire'

test.each([
  ['text', 'hello', {}, 'hello', true],
  ['photo', '', { src: 'a' }, 'Photo', true],
  ['photo', 'the sea', { src: 'a' }, 'the sea', true],
  ['photo', '', {}, 'Photo', false],
  ['voice', '', { src: 'a' }, 'Voice note', false],
  ['voice', 'Update the app to listen', { src: 'a' }, 'Voice note', false],
  ['post', '', { post_id: 3, caption: 'a walk' }, 'a walk', true],
  ['post', '', { post_id: 3, gone: true }, 'Post', false],
  ['game', '', { game: 'chess' }, 'Game', false],
  ['game', 'Update the app to play', { game: 'chess' }, 'Game', false],
  ['sticker', '😀', { code: '1f600' }, '😀', true],
  ['sticker', '', { src: 'a' }, '✨', false],
  ['notice', '', { title: { fa: 'خبر', en: 'News' } }, 'News', false],
  ['hologram', '', {}, '', false],
])('a %s message with the text "%s" and the data %j', (kind, text, payload, line, canForward) => {
  const message = toChatMessage(parseMessage({ id: 1, kind, text, at: 1, payload })!, 2, null)
  expect([previewText(message, 'en'), isForwardable(message)]).toEqual([line, canForward])
  const erased = eraseMessage(message)
  expect(KIND_NAMES.filter((name) => erased[name])).toEqual([])
  expect([previewText(erased, 'en'), isForwardable(erased)]).toEqual(['Deleted message', false])
})
