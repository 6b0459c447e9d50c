import { expect, test } from 'vitest'
import { voiceTimeText } from '#/messages/voice/voiceTimeText'
import { firstOfDays, isSameRun } from './gestures'
import { noticeTone } from './noticeLook'
import { systemLineKey } from './systemLines'

const noon = new Date(2026, 5, 1, 12).getTime()
const midnight = new Date(2026, 5, 2).getTime()

test.each([
  ['fourteen minutes apart', noon, noon + 14 * 60_000, true, true],
  ['fifteen minutes apart', noon, noon + 15 * 60_000, true, false],
  ['from different people', noon, noon + 1000, false, false],
  ['on different days', midnight - 1000, midnight + 1000, true, false],
])('whether two messages %s form one run', (_, one, next, mine, together) => {
  expect(isSameRun({ mine: true, at: one }, { mine, at: next })).toBe(together)
})

test('a day starts with its first message that isn’t deleted', () => {
  const createMessage = (id: string, at: number, deleted?: true) => ({ id, at, deleted, mine: true, text: '' })
  const messages = [
    createMessage('1', noon, true),
    createMessage('2', noon + 1),
    createMessage('3', midnight, true),
    createMessage('4', midnight + 1),
    createMessage('5', midnight + 2),
  ]
  expect(firstOfDays(messages).map(({ id }) => id)).toEqual(['2', '4'])
  expect(firstOfDays(messages.slice(0, 1))).toEqual([])
})

test('the length of a voice note looks like a clock', () => {
  expect(voiceTimeText(65.4, 'en')).toBe('01:05')
  expect(voiceTimeText(59.6, 'fa')).toBe('۰۱:۰۰')
  expect(voiceTimeText(-3, 'en')).toBe('00:00')
  expect(voiceTimeText(Number.NaN, 'en')).toBe('00:00')
})

test('tones and places that this version doesn’t know have a default look', () => {
  expect([noticeTone('warn'), noticeTone('constructor'), noticeTone()]).toEqual(['danger', 'brand', 'brand'])
  expect(systemLineKey({ event: 'met' })).toBe('chat.sys.metAround')
  expect(systemLineKey({ event: 'met', where: 'cinema' as 'quiz' })).toBe('chat.sys.metAround')
})
