/*
 * Checks that an opening that timed out isn't kept for later calls.
 */
import { expect, test, vi } from 'vitest'
import { openDatabase } from './openDatabase'

test('a database that never responds blocks nothing, and is opened again later', async () => {
  vi.useFakeTimers()
  // This object never calls a handler, so only the timer in `openDatabase` can end the wait.
  const silent = vi.spyOn(IDBFactory.prototype, 'open').mockReturnValue({} as IDBOpenDBRequest)
  const notes = openDatabase('kv-notes', 'notes')
  const read = notes.read()
  await vi.runAllTimersAsync()
  expect(await read).toEqual([])
  silent.mockRestore()
  vi.useRealTimers()
  expect(await notes.write([['a', 1]])).toBe(true)
  expect(await notes.read()).toEqual([['a', 1]])
})
