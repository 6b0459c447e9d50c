import { expect, test } from 'vitest'
import { voiceTimeText } from '#/messages/voice/voiceTimeText'
import { isSameRun } from './gestures'
import { noticeTone } from './noticeLook'
import { systemLineKey } from './systemLines'

const noon = new Date(2026, 5, 1, 12).getTime()
const midnight = new Date(2026, 5, 2).getTime()

test.each([
  ['fourteen minutes apart', noon, noon + 14 * 60_000, true, true],
  ['fifteen minutes apart', noon, noon + 15 * 60_000, true, false],
  ['of two people', noon, noon + 1000, false, false],
  ['on two days', midnight - 1000, midnight + 1000, true, false],
])('messages %s', (_, one, next, mine, together) => {
  expect(isSameRun({ mine: true, at: one }, { mine, at: next })).toBe(together)
})

test('a voice note’s length', () => {
  expect(voiceTimeText(65.4, 'en')).toBe('01:05')
  expect(voiceTimeText(59.6, 'fa')).toBe('۰۱:۰۰')
  expect(voiceTimeText(-3, 'en')).toBe('00:00')
  expect(voiceTimeText(Number.NaN, 'en')).toBe('00:00')
})

test('words that came after this version have a look, too', () => {
  expect([noticeTone('warn'), noticeTone('constructor'), noticeTone()]).toEqual(['danger', 'brand', 'brand'])
  expect(systemLineKey({ event: 'met' })).toBe('chat.sys.metAround')
  expect(systemLineKey({ event: 'met', where: 'cinema' as 'quiz' })).toBe('chat.sys.metAround')
})
