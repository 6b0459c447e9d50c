import { expect, test } from 'vitest'
import type { ChatMessage } from '#/messages/records'
import { cutAt, STRETCH, startsOf } from './stretches'

const messages = (from: number, to: number) =>
  Array.from({ length: to - from }, (_, k): ChatMessage => ({ id: String(from + k), mine: false, text: '', at: 0 }))
const lengths = (from: number, to: number, starts: ReadonlySet<string>) => cutAt(messages(from, to), starts).map(({ length }) => length)

test('older and newer messages leave the existing stretches unchanged', () => {
  const first = startsOf(messages(50, 50 + STRETCH + 3), new Set())
  expect(lengths(50, 50 + STRETCH + 3, first)).toEqual([STRETCH, 3])
  const then = startsOf(messages(46, 50 + 2 * STRETCH + 1), first)
  expect(lengths(46, 50 + 2 * STRETCH + 1, then)).toEqual([4, STRETCH, STRETCH, 1])
  expect(startsOf(messages(46, 50 + 2 * STRETCH + 1), then)).toBe(then)
})
