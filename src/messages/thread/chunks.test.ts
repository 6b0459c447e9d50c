import { expect, test } from 'vitest'
import type { ChatMessage } from '#/messages/records'
import { CHUNK_SIZE, chunkStarts, splitIntoChunks } from './chunks'

const messages = (from: number, to: number) =>
  Array.from({ length: to - from }, (_, k): ChatMessage => ({ id: String(from + k), mine: false, text: '', at: 0 }))
const lengths = (from: number, to: number, starts: ReadonlySet<string>) =>
  splitIntoChunks(messages(from, to), starts).map(({ length }) => length)

test('older and newer messages leave the existing stretches unchanged', () => {
  const first = chunkStarts(messages(50, 50 + CHUNK_SIZE + 3), new Set())
  expect(lengths(50, 50 + CHUNK_SIZE + 3, first)).toEqual([CHUNK_SIZE, 3])
  const then = chunkStarts(messages(46, 50 + 2 * CHUNK_SIZE + 1), first)
  expect(lengths(46, 50 + 2 * CHUNK_SIZE + 1, then)).toEqual([4, CHUNK_SIZE, CHUNK_SIZE, 1])
  expect(chunkStarts(messages(46, 50 + 2 * CHUNK_SIZE + 1), then)).toBe(then)
})
